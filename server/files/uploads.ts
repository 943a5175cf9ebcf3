import { type Context, Hono } from 'hono'
import { refuse } from '../call.ts'
import { transaction } from '../db.ts'
import { profile, sessionUser, users } from '../people/accounts.ts'
import { checkSignature, tokenOf } from '../requests.ts'
import { randomName } from '../secrets.ts'
import { storeFile } from './files.ts'

const LARGEST = 100 * 1024 * 1024
const pictures: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/bmp': 'bmp',
}

/** A picture that the app sends to the server itself: who sent it, and where it is now. */
async function picture(context: Context, field: string) {
  checkSignature(context, new URL(context.req.url).pathname.replace(/^\/api\//, ''), {})
  const user = sessionUser(tokenOf(context)) ?? refuse('登录已失效，请重新登录')
  const file = (await context.req.formData()).get(field)
  const ext = file instanceof File ? pictures[file.type] : undefined
  if (!(file instanceof File) || !ext) refuse('请选择图片')
  if (file.size >= LARGEST) refuse('上传文件大小不能超过100MB!')
  const content = Buffer.from(await file.arrayBuffer())
  const save_path = `pass/${randomName()}.${ext}`
  transaction(() => storeFile({ file_type: 'pass', user_id: user.id, org_id: user.org_id, file_name: field, ext, save_path }, content))
  return { user, path: `oss/${save_path}` }
}

export function uploads(): Hono {
  const app = new Hono()
  app.post('/user/uploadAvatar/:id', async (context) => {
    const { user, path } = await picture(context, 'avatar')
    if (Number(context.req.param('id')) !== user.id) refuse('只能修改自己的头像')
    users.update(user.id, { img_path: path })
    return context.json({ code: 0, msg: '', data: { user_info: profile(users.get(user.id)!) } })
  })
  app.post('/uploadCardImg', async (context) => {
    const { path } = await picture(context, 'cardImg')
    return context.json({ code: 0, msg: '', data: { path } })
  })
  return app
}
