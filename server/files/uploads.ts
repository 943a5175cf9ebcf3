import { rm } from 'node:fs/promises'
import { type Context, Hono, type MiddlewareHandler } from 'hono'
import { followPortrait } from '../cards/businessCards.ts'
import { rightsIn, spaceOf } from '../organisation/spaces.ts'
import { profile, type User, users } from '../people/accounts.ts'
import { sessionUser } from '../people/sessions.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { countOnce, formerAnswer, keepAnswer, writingRequest } from '../requests/answered.ts'
import { checkSignature, tokenOf } from '../requests/headers.ts'
import { answerError } from '../requests/requests.ts'
import { runInTransaction } from '../storage/db.ts'
import { randomName } from '../storage/secrets.ts'
import { accessTo } from './access.ts'
import { files, pieceOf, removeFile, storeFile, storeUpload, uploaded, waitingPlace } from './files.ts'
import { type Form, type Incoming, receive } from './incoming.ts'
import { checkPlace, logFile, permitUpload } from './library.ts'

/** Pictures are known by their first bytes: a file's name proves nothing. */
const pictures = { jpg: /^\xff\xd8\xff/, png: /^\x89PNG/, gif: /^GIF8/, webp: /^RIFF.{4}WEBP/s, bmp: /^BM/ }

interface Sent {
  Variables: { user: User; form: Form }
}
/** Checks the session before anything of the upload is read. */
const fromUser: MiddlewareHandler<Sent> = async (context, next) => {
  context.set('user', sessionUser(tokenOf(context)) ?? refuse('登录已失效，请重新登录'))
  await next()
}
const signed: MiddlewareHandler = async (context, next) => {
  checkSignature(context, new URL(context.req.url).pathname.replace(/^\/api\//, ''), {})
  await countOnce(context, next)
}

const MEGABYTE = 1024 * 1024
/** Receives a form with a file at a temporary path, which is empty again after the request. */
const upload =
  (field: string, megabytes: number): MiddlewareHandler<Sent> =>
  async (context, next) => {
    const path = waitingPlace()
    try {
      // The rest of the form may take up to a megabyte.
      const form = await receive(context.req.raw, field, path, (megabytes + 1) * MEGABYTE, `上传文件大小不能超过${megabytes}MB!`)
      context.set('form', form)
      await next()
    } finally {
      await rm(path, { force: true })
    }
  }

function picture({ file }: Form) {
  if (!file) refuse('请选择图片')
  const begin = pieceOf(file, 0, 12).toString('latin1')
  const [ext] = Object.entries(pictures).find(([, sign]) => sign.test(begin)) ?? refuse('不支持该图片格式，请选择JPG或PNG图片')
  return { ext, file }
}

/** Stores a picture under a random address. With `is_tem_file` 1 it is deleted after a day, unless a card uses it by then. */
function keep(user: User, { ext, file }: ReturnType<typeof picture>, file_name: string, is_tem_file: 0 | 1) {
  const save_path = `pass/${randomName()}.${ext}`
  storeFile({ file_type: 'pass', user_id: user.id, org_id: user.org_id, file_name, ext, save_path, is_tem_file }, file)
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
  app.post('/user/uploadAvatar/:id', signed, fromUser, upload('avatar', 100), (context) => {
    const user = context.get('user')
    if (Number(context.req.param('id')) !== user.id) refuse('只能修改自己的头像')
    const portrait = picture(context.get('form'))
    runInTransaction(() => replacePortrait(user, keep(user, portrait, '头像', 0)))
    return context.json({ code: 0, msg: '', data: { user_info: profile(users.get(user.id)!) } })
  })
  app.post('/uploadCardImg', signed, fromUser, upload('cardImg', 100), (context) => {
    const shown = picture(context.get('form'))
    return context.json({ code: 0, msg: '', data: null, path: runInTransaction(() => keep(context.get('user'), shown, '名片图片', 1)) })
  })
  return app
}

/** Stores an upload under a policy. One that comes again because its answer was lost is stored once. */
function store(context: Context<Sent>, policyOf: (file: Incoming) => Record<string, string>) {
  const user = context.get('user')
  const { file, texts } = context.get('form')
  if (!file) refuse('没有收到文件')
  const request = writingRequest(context, user.id, texts)
  const former = request && formerAnswer(request)
  const known = former && JSON.parse(former.answer.toString())
  // The user may have found the file and deleted it since.
  if (known && files.get(known.data.file_id)) return context.json(known)
  const answer = runInTransaction(() => {
    const stored = storeUpload(user, policyOf(file), file, checkPlace)
    logFile({ user, org: spaceOf(user, undefined) }, stored, '上传了文件')
    const { edit, del } = accessTo(stored, user)!
    const told = { code: 0, msg: '', data: { ...uploaded(stored), is_own: edit && del } }
    if (request) keepAnswer(request, Buffer.from(JSON.stringify(told)))
    return told
  })
  return context.json(answer)
}

/** Files that the app and the upload page send. */
export function fileUploads(): Hono {
  const app = new Hono()
  app.onError(answerError)
  const withFile = upload('file', 200)
  app.post('/oss/', fromUser, withFile, (context) => store(context, () => context.get('form').texts))
  app.post('/files', fromUser, withFile, (context) => {
    const user = context.get('user')
    const form = context.get('form')
    const permitted = ({ name, size }: Incoming) => {
      const org = spaceOf(user, readInteger(form.texts.org_id))
      const data = { ...form.texts, size: String(size), ext: name.slice(name.lastIndexOf('.') + 1) }
      const { policy, signature, dir, 'callback-var': names } = permitUpload({ data, user, org, rights: rightsIn(user, org) })
      return { policy, signature, key: dir + names['x:uniqid_filename'] }
    }
    return store(context, permitted)
  })
  return app
}
