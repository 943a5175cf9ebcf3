import { expect, test } from 'vitest'
import { orgs } from '../organisation/orgs.ts'
import { useServer } from '../testing.ts'
import { files } from './files.ts'
import { buildFolderTree, type Folder } from './library.ts'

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

test('a library with 100,000 folders is sorted within two seconds', () => {
  const folders = Array.from({ length: 100_000 }, (_, at) => ({ id: at + 1, parent: at % 10 }) as Folder)
  const startUsage = process.cpuUsage()
  const tree = buildFolderTree(0, folders)
  expect(process.cpuUsage(startUsage).user / 1000).toBeLessThan(2000)
  expect([tree.length, tree[0]!.child.length]).toEqual([10_000, 10_000])
})
