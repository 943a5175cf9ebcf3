import { rm } from 'node:fs/promises'
import { type Context, Hono, type MiddlewareHandler } from 'hono'
import { updatePortrait } from '../cards/businessCards.ts'
import { rightsIn, spaceOf } from '../organisation/spaces.ts'
import { toProfile, type User, users } from '../people/accounts.ts'
import { sessionUser } from '../people/sessions.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { checkSignature, tokenOf } from '../requests/headers.ts'
import { answerError } from '../requests/requests.ts'
import { acceptNonceOnce, previousAnswer, requestDigests, saveAnswer } from '../requests/savedAnswers.ts'
import { runInTransaction } from '../storage/db.ts'
import { randomName } from '../storage/secrets.ts'
import { accessTo } from './access.ts'
import { files, readBytes, removeFile, type StoredFile, storeFile, temporaryPath } from './files.ts'
import { type IncomingFile, receiveForm, type UploadForm } from './incoming.ts'
import { checkPlace, logFileActivity, permitUpload } from './library.ts'
import { storeUpload } from './uploadPolicy.ts'

/** Pictures are known by their first bytes: a file's name proves nothing. */
const pictureSignatures = { jpg: /^\xff\xd8\xff/, png: /^\x89PNG/, gif: /^GIF8/, webp: /^RIFF.{4}WEBP/s, bmp: /^BM/ }

interface UploadEnv {
  Variables: { user: User; form: UploadForm }
}
/** Checks the session before anything of the upload is read. */
const requireUser: MiddlewareHandler<UploadEnv> = async (context, next) => {
  context.set('user', sessionUser(tokenOf(context)) ?? refuse('登录已失效，请重新登录'))
  await next()
}
const requireSignature: MiddlewareHandler = async (context, next) => {
  checkSignature(context, new URL(context.req.url).pathname.replace(/^\/api\//, ''), {})
  await acceptNonceOnce(context, next)
}

const MEGABYTE = 1024 * 1024
/** Receives a form with a file at a temporary path, which is empty again after the request. */
const receiveFile =
  (field: string, megabytes: number): MiddlewareHandler<UploadEnv> =>
  async (context, next) => {
    const path = temporaryPath()
    try {
      // The rest of the form may take up to a megabyte.
      const form = await receiveForm(context.req.raw, field, path, (megabytes + 1) * MEGABYTE, `上传文件大小不能超过${megabytes}MB!`)
      context.set('form', form)
      await next()
    } finally {
      await rm(path, { force: true })
    }
  }

/** The answer to the app after an upload. */
const toUploadAnswer = ({ id, file_name, ext, save_path }: StoredFile) => ({ file_id: id, file_name, ext, file_path: save_path })

function readPicture({ file }: UploadForm) {
  if (!file) refuse('请选择图片')
  const firstBytes = readBytes(file, 0, 12).toString('latin1')
  const [ext] =
    Object.entries(pictureSignatures).find(([, sign]) => sign.test(firstBytes)) ?? refuse('不支持该图片格式，请选择JPG或PNG图片')
  return { ext, file }
}

/** Stores a picture under a random address. With `is_tem_file` 1 it is deleted after 30 days, unless a card uses it by then. */
function storePicture(user: User, { ext, file }: ReturnType<typeof readPicture>, file_name: string, is_tem_file: 0 | 1) {
  const save_path = `pass/${randomName()}.${ext}`
  storeFile({ file_type: 'pass', user_id: user.id, org_id: user.org_id, file_name, ext, save_path, is_tem_file }, file)
  return `oss/${save_path}`
}

function replacePortrait(user: User, img_path: string) {
  const previousPortrait = files.find({ save_path: user.img_path?.replace(/^oss\//, '') ?? '' })
  if (previousPortrait) {
    updatePortrait(user.img_path, img_path)
    removeFile(previousPortrait)
  }
  users.update(user.id, { img_path })
}

export function pictureUploads(): Hono {
  const app = new Hono()
  app.onError(answerError)
  app.post('/user/uploadAvatar/:id', requireSignature, requireUser, receiveFile('avatar', 100), (context) => {
    const user = context.get('user')
    if (Number(context.req.param('id')) !== user.id) refuse('只能修改自己的头像')
    const portrait = readPicture(context.get('form'))
    runInTransaction(() => replacePortrait(user, storePicture(user, portrait, '头像', 0)))
    return context.json({ code: 0, msg: '', data: { user_info: toProfile(users.get(user.id)!) } })
  })
  app.post('/uploadCardImg', requireSignature, requireUser, receiveFile('cardImg', 100), (context) => {
    const cardPicture = readPicture(context.get('form'))
    return context.json({
      code: 0,
      msg: '',
      data: null,
      path: runInTransaction(() => storePicture(context.get('user'), cardPicture, '名片图片', 1)),
    })
  })
  return app
}

/** Stores an upload under a policy. One that comes again because its answer was lost is stored once. */
function storeOnce(context: Context<UploadEnv>, policyOf: (file: IncomingFile) => Record<string, string>) {
  const user = context.get('user')
  const { file, texts } = context.get('form')
  if (!file) refuse('没有收到文件')
  const request = requestDigests(context, user.id, texts)
  const earlierAnswer = request && previousAnswer(request)
  const earlierBody = earlierAnswer && JSON.parse(earlierAnswer.answer.toString())
  // The user may have found the file and deleted it since.
  if (earlierBody && files.get(earlierBody.data.file_id)) return context.json(earlierBody)
  const answer = runInTransaction(() => {
    const storedFile = storeUpload(user, policyOf(file), file, checkPlace)
    logFileActivity({ user, org: spaceOf(user, undefined) }, storedFile, '上传了文件')
    const { edit, del } = accessTo(storedFile, user)!
    const body = { code: 0, msg: '', data: { ...toUploadAnswer(storedFile), is_own: edit && del } }
    if (request) saveAnswer(request, Buffer.from(JSON.stringify(body)))
    return body
  })
  return context.json(answer)
}

/** Files that the app and the upload page send. */
export function fileUploads(): Hono {
  const app = new Hono()
  app.onError(answerError)
  const receiveUpload = receiveFile('file', 200)
  app.post('/oss/', requireUser, receiveUpload, (context) => storeOnce(context, () => context.get('form').texts))
  app.post('/files', requireUser, receiveUpload, (context) => {
    const user = context.get('user')
    const form = context.get('form')
    const createPolicy = ({ name, size }: IncomingFile) => {
      const org = spaceOf(user, readInteger(form.texts.org_id))
      const data = { ...form.texts, size: String(size), ext: name.slice(name.lastIndexOf('.') + 1) }
      const { policy, signature, dir, 'callback-var': names } = permitUpload({ data, user, org, rights: rightsIn(user, org) })
      return { policy, signature, key: dir + names['x:uniqid_filename'] }
    }
    return storeOnce(context, createPolicy)
  })
  return app
}
