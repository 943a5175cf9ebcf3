import { expect, test } from 'vitest'
import { projects } from '../matters/matters.ts'
import { orgs } from '../organisation/orgs.ts'
import { useServer } from '../testing.ts'
import { files, storeFile } from './files.ts'
import { buildFolderTree, type Folder, folders } from './library.ts'

const { server, ask, signIn } = useServer()

test('folders can be nested up to 50 levels', async () => {
  const token = await signIn('luqing')
  const addFolderIn = (parent: number) => ask('post', 'folder', { name: '卷', linktype: '10', parent: String(parent) }, { token })
  let [answer, parent, depth] = [await addFolderIn(0), 0, 0]
  for (; answer.code === 0 && depth < 100; depth++) {
    parent = answer.data.id
    answer = await addFolderIn(parent)
  }
  expect([depth, answer.msg]).toEqual([50, '文件夹最多50层'])
  expect(await addFolderIn(parent + 1)).toMatchObject({ msg: '文件夹不存在' })
})

test('an uploaded document goes to the library of the space that the request names', async () => {
  const { id } = orgs.find({ type: 2 })!
  const body = new FormData()
  for (const [name, value] of Object.entries({ file_type: 'document', org_id: String(id) })) body.append(name, value)
  body.append('file', new File(['x'], '模板.txt'))
  const headers = { authorization: `Bearer ${await signIn('luqing')}` }
  const { data } = await (await server.request('/files', { method: 'POST', body, headers })).json()
  expect(files.get(data.file_id)).toMatchObject({ org_id: id })
})

test('a search finds a file by its name with the extension', async () => {
  const query = { linktype: '2', folder_id: '0', key_word: '借款合同.docx' }
  const { data } = await ask('get', 'document', query, { token: await signIn('luqing') })
  expect(data.data).toMatchObject([{ file_name: '借款合同', ext: 'docx' }])
})

test.each([
  ['client', { intoFolder: 1, renamesFolder: 1 }],
  ['suwei', { intoFolder: 0, renamesFolder: 1 }],
  ['qianyun', { intoFolder: 1, renamesFolder: 0 }],
])('%s sends a file to the top level of a project’s documents, and takes this one back and no other', async (name, codes) => {
  const project = projects.find({ pr_name: name === 'client' ? '云帆酒店加盟合同范本修订' : '禾岸家居供应链合同合规专项' })!
  const shelf = { linktype: 2, linkid: project.id }
  const folder = folders.insert({ ...shelf, parent: 0, name: '证据' })
  const owner = { file_type: 'casefile', ...shelf, folder_id: 0, is_tem_file: 0 } as const
  const colleagueFile = storeFile({ ...owner, user_id: 1, file_name: '合同', ext: 'txt' }, Buffer.from('x'))
  const token = await signIn(name)
  const upload = async (folder_id: number) => {
    const body = new FormData()
    for (const [key, value] of Object.entries({ ...owner, folder_id })) body.append(key, String(value))
    body.append('file', new File(['x'], '照片.txt'))
    return (await server.request('/files', { method: 'POST', body, headers: { authorization: `Bearer ${token}` } })).json()
  }
  const ownFile = (await upload(0)).data
  expect(ownFile).toMatchObject({ file_name: '照片', is_own: true })
  const list = (await ask('get', 'cfile', { cid: String(project.id), type: '2', folder_id: '0' }, { token })).data.data
  expect(list.slice(0, 2)).toMatchObject([
    { id: ownFile.file_id, is_own: true },
    { id: colleagueFile.id, is_own: false },
  ])
  const codeOf = async (verb: string, path: string, data = {}) => (await ask(verb, path, data, { token })).code
  expect({
    intoFolder: (await upload(folder.id)).code,
    renamesFolder: await codeOf('put', `folder/${folder.id}`, { name: '证据材料' }),
  }).toEqual(codes)
  expect(await codeOf('get', 'moveFilesToFolder', { ids: String(ownFile.file_id), folder_id: String(folder.id) })).toBe(codes.intoFolder)
  expect(await codeOf('delete', `cfile/${colleagueFile.id}`)).toBe(1)
  const filedFile = (await upload(0)).data
  files.update(filedFile.file_id, { folder_id: folder.id })
  expect(await codeOf('delete', `cfile/${filedFile.file_id}`)).toBe(codes.intoFolder)
  expect(await codeOf('delete', `cfile/${ownFile.file_id}`)).toBe(0)
})

test('a library with 100,000 folders is sorted within two seconds', () => {
  const folders = Array.from({ length: 100_000 }, (_, at) => ({ id: at + 1, parent: at % 10 }) as Folder)
  const startUsage = process.cpuUsage()
  const tree = buildFolderTree(0, folders)
  expect(process.cpuUsage(startUsage).user / 1000).toBeLessThan(2000)
  expect([tree.length, tree[0]!.child.length]).toEqual([10_000, 10_000])
})
