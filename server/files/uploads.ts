import { type Context, Hono, type MiddlewareHandler } from 'hono'
import { upTo } from '../bodies.ts'
import { refuse } from '../call.ts'
import { transaction } from '../db.ts'
import { profile, rightsIn, spaceOf, type User, users } from '../people/accounts.ts'
import { followPortrait } from '../people/businessCards.ts'
import { sessionUser } from '../people/sessions.ts'
import { answerError, checkSignature, countOnce, tokenOf } from '../requests.ts'
import { randomName } from '../secrets.ts'
import { files, removeFile, storeFile, storeUpload, uploaded } from './files.ts'
import { checkPlace, logFile, permitUpload } from './library.ts'

const upToMegabytes = (megabytes: number, room = megabytes) =>
  upTo(room * 1024 * 1024, (context) => context.json({ code: 1, msg: `上传文件大小不能超过${megabytes}MB!`, data: null }))

/** Pictures by their first bytes: a name can be given to any file. */
const pictures = { jpg: /^\xff\xd8\xff/, png: /^\x89PNG/, gif: /^GIF8/, webp: /^RIFF.{4}WEBP/s, bmp: /^BM/ }

interface Sent {
  Variables: { user: User }
}
/** Nothing of an upload is read before its sender is known. */
const fromUser: MiddlewareHandler<Sent> = async (context, next) => {
  context.set('user', sessionUser(tokenOf(context)) ?? refuse('登录已失效，请重新登录'))
  await next()
}
const signed: MiddlewareHandler = async (context, next) => {
  checkSignature(context, new URL(context.req.url).pathname.replace(/^\/api\//, ''), {})
  await countOnce(context, next)
}

async function picture(context: Context, field: string) {
  const file = (await context.req.formData()).get(field)
  if (!(file instanceof File)) refuse('请选择图片')
  const content = Buffer.from(await file.arrayBuffer())
  const begin = content.toString('latin1', 0, 12)
  const [ext] = Object.entries(pictures).find(([, sign]) => sign.test(begin)) ?? refuse('不支持该图片格式，请选择JPG或PNG图片')
  return { ext, content }
}

/** Keeps a picture at an address that nobody can guess. Until something names it, it waits like any other upload. */
function keep(user: User, { ext, content }: Awaited<ReturnType<typeof picture>>, file_name: string, is_tem_file: 0 | 1) {
  const save_path = `pass/${randomName()}.${ext}`
  storeFile({ file_type: 'pass', user_id: user.id, org_id: user.org_id, file_name, ext, save_path, is_tem_file }, content)
  return `oss/${save_path}`
}

function replacePortrait(user: User, img_path: string) {
  const former = files.find({ save_path: user.img_path?.replace(/^oss\//, '') ?? '' })
  if (former) {
    followPortrait(user.img_path, img_path)
    removeFile(former)
  }
  users.update(user.id, { img_path })
}

export function uploads(): Hono {
  const app = new Hono()
  app.onError(answerError)
  const limited = upToMegabytes(100)
  app.post('/user/uploadAvatar/:id', signed, fromUser, limited, async (context) => {
    const user = context.get('user')
    if (Number(context.req.param('id')) !== user.id) refuse('只能修改自己的头像')
    const portrait = await picture(context, 'avatar')
    transaction(() => replacePortrait(user, keep(user, portrait, '头像', 0)))
    return context.json({ code: 0, msg: '', data: { user_info: profile(users.get(user.id)!) } })
  })
  app.post('/uploadCardImg', signed, fromUser, limited, async (context) => {
    const shown = await picture(context, 'cardImg')
    return context.json({ code: 0, msg: '', data: null, path: transaction(() => keep(context.get('user'), shown, '名片图片', 1)) })
  })
  return app
}

/** The file of an upload with the texts beside it. */
async function uploadForm(context: Context) {
  const form = await context.req.formData()
  const file = form.get('file')
  const fields = Object.fromEntries([...form].filter((entry): entry is [string, string] => typeof entry[1] === 'string'))
  return {
    fields,
    file: file instanceof File ? { name: file.name, size: file.size, content: Buffer.from(await file.arrayBuffer()) } : undefined,
  }
}
type Upload = Awaited<ReturnType<typeof uploadForm>>['file']

/** Stores an upload under a policy. */
function store(user: User, file: Upload, policyOf: (file: NonNullable<Upload>) => Record<string, string>) {
  if (!file) refuse('没有收到文件')
  const stored = transaction(() => {
    const found = storeUpload(user, policyOf(file), file.name, file.content, checkPlace)
    logFile({ user, org: spaceOf(user, undefined) }, found, '上传了文件')
    return found
  })
  return { code: 0, msg: '', data: uploaded(stored) }
}

/** Files that the app and the upload page send. */
export function fileUploads(): Hono {
  const app = new Hono()
  app.onError(answerError)
  // The form around a file takes some room as well.
  const limited = upToMegabytes(200, 201)
  app.post('/oss/', fromUser, limited, async (context) => {
    const { file, fields } = await uploadForm(context)
    return context.json(store(context.get('user'), file, () => fields))
  })
  app.post('/files', fromUser, limited, async (context) => {
    const user = context.get('user')
    const { file, fields } = await uploadForm(context)
    const permitted = ({ name, size }: NonNullable<Upload>) => {
      const org = spaceOf(user, undefined)
      const data = { ...fields, size: String(size), ext: name.slice(name.lastIndexOf('.') + 1) }
      const { policy, signature, dir, 'callback-var': names } = permitUpload({ data, user, org, rights: rightsIn(user, org) })
      return { policy, signature, key: dir + names['x:uniqid_filename'] }
    }
    return context.json(store(user, file, permitted))
  })
  return app
}
