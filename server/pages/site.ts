import { Hono, type MiddlewareHandler } from 'hono'
import { signWith } from '../approvals/signing.ts'
import { isDemo } from '../demo/isDemo.ts'
import { demoAccounts } from '../demo/people.ts'
import { fileResponse } from '../files/fileResponse.ts'
import { fileUploads } from '../files/uploads.ts'
import { type User, users } from '../people/accounts.ts'
import { checkCode, latestCodes } from '../people/codes.ts'
import { latestLetters } from '../people/letters.ts'
import { notify, sendLive } from '../people/notices.ts'
import { sessionUser } from '../people/sessions.ts'
import { Refusal } from '../refusal.ts'
import { siteOf } from '../requests/headers.ts'
import { addTestOrder } from '../requests/orders.ts'
import { answerError } from '../requests/requests.ts'
import { waitForTurn } from '../requests/turns.ts'
import { calendarFile, findSubscriber } from '../schedule/subscription.ts'
import { runInTransaction } from '../storage/db.ts'
import { publish } from '../storage/versions.ts'
import { agreementPage } from './agreement.ts'
import { financePage } from './finance.ts'
import { mobilePage } from './mobile.ts'
import { officePage } from './office.ts'
import { outboxPage } from './outbox.ts'
import { simplePage } from './page.ts'
import { privacyPage } from './privacy.ts'
import { reportPage } from './report.ts'
import { signingPage } from './signing.ts'
import { skill, skillPage } from './skill.ts'
import { uploadPage } from './upload.ts'
import { documentPolicy, viewerFiles } from './viewer.ts'

/** Everything but the requests: stored files, the web pages that the app shows, and the demonstration's own. */
export function siteRoutes(): Hono {
  const app = new Hono()
  app.onError((error, context) =>
    error instanceof Refusal ? context.html(simplePage('无法查看', error.message)) : answerError(error, context),
  )
  // Tokens travel in the addresses of these pages: none of them may reach another site.
  app.use(async (context, next) => {
    await next()
    context.header('referrer-policy', 'no-referrer')
    context.header('x-content-type-options', 'nosniff')
  })
  /** Finds the user again after the turn has come: the session may have ended meanwhile. */
  const findInTurn = async (find: () => User | undefined) => {
    await waitForTurn(find()?.id ?? '')
    return find()
  }
  const userOfToken = (token = '') => findInTurn(() => sessionUser(token))
  /** Visitors with a key but no account share one place in the queue. */
  const waitAsVisitor: MiddlewareHandler = async (_, next) => {
    await waitForTurn('key')
    await next()
  }
  /** Keeps a document from acting in the page that shows it. */
  const confineDocument: MiddlewareHandler = async (context, next) => {
    await next()
    context.header('content-security-policy', documentPolicy)
  }
  const sessionEndedPage = () => simplePage('登录已失效', '请回到应用重新登录后再试。')

  app.route('/', fileUploads())
  app.route('/', viewerFiles())
  app.get('/oss/*', (context) =>
    fileResponse(context.req.path.slice('/oss/'.length), context.req.query('download'), context.req.header('range')),
  )

  app.get('/files', async (context) => context.html((await userOfToken(context.req.query('token'))) ? uploadPage() : sessionEndedPage()))
  app.get('/online-office', confineDocument, async (context) => {
    const user = await userOfToken(context.req.query('code'))
    return context.html(user ? officePage(user, context.req.query('id') ?? '', siteOf(context)) : sessionEndedPage())
  })
  app.get('/wap/', (context) => context.html(mobilePage()))
  app.get('/wap/finance', async (context) => {
    const user = await userOfToken(context.req.query('token'))
    return context.html(user ? financePage(user, context.req.query()) : sessionEndedPage())
  })
  app.get('/calendar/:name', async (context) => {
    const user = await findInTurn(() => findSubscriber(context.req.param('name')))
    return user
      ? context.body(calendarFile(user), 200, { 'content-type': 'text/calendar; charset=utf-8' })
      : context.text('订阅地址无效', 404)
  })
  app.get('/serve', (context) => context.html(agreementPage()))
  app.get('/privacy', (context) => context.html(privacyPage()))
  app.get('/view-report/:code', waitAsVisitor, (context) => context.html(reportPage(context.req.param('code'))))
  app.get('/wap/reportResult', waitAsVisitor, (context) => context.html(reportPage(context.req.query('code') ?? '')))
  // The signer has no account: the key in the address gives access.
  app.get('/sign/:key', waitAsVisitor, confineDocument, (context) => context.html(signingPage(context.req.param('key'), siteOf(context))))
  app.post('/sign/:key', (context) => {
    const key = context.req.param('key')
    runInTransaction(() => signWith(key))
    return context.redirect(`${siteOf(context)}sign/${key}`, 303)
  })
  app.get('/activate', (context) => {
    const { email = '', code = '' } = context.req.query()
    try {
      runInTransaction(() => {
        // Links are opened twice, by a double tap or by a mail service that checks them first.
        checkCode(email, 'activate', code, true)
        users.update(users.find({ email })!.id, { active: 1 })
      })
      return context.html(simplePage('邮箱已激活', '请回到应用继续使用。'))
    } catch (error) {
      return context.html(simplePage('无法激活', error instanceof Refusal ? error.message : '请稍后再试'))
    }
  })
  app.get('/account-deletion', (context) =>
    context.html(
      simplePage(
        '注销账户',
        '请将注册邮箱和手机号发送给客服。我们会在核实身份后的15个工作日内删除您的账号和个人信息；律所的案件资料由律所决定去留。',
      ),
    ),
  )
  app.get('/institutions/*', (context) => context.html(simplePage('机构查询', '机构名录由独立的查询网站提供，尚未接入本服务器。')))
  app.get('/open-api', (context) => context.html(skillPage))
  app.get('/open-api/SKILL.md', (context) => context.text(skill, 200, { 'content-type': 'text/markdown; charset=utf-8' }))
  app.get('/aiDoc', (context) => context.html(simplePage('要素式起诉状', '要素式起诉状由独立的网页提供，尚未接入本服务器。')))

  if (isDemo) addDemoRoutes(app)
  return app
}

/** Routes for the demonstration and the tests only: they show the codes that were sent and control the next answers. */
function addDemoRoutes(app: Hono) {
  app.get('/outbox', (context) => context.html(outboxPage(latestCodes(), latestLetters(), siteOf(context))))
  app.get('/demo/accounts', (context) => context.json(demoAccounts))
  app.get('/demo/outbox', (context) => context.json(latestCodes()))
  app.post('/test/next', async (context) => context.json(addTestOrder(await context.req.json())))
  app.post('/test/notice', async (context) => {
    const { email, ...notice } = await context.req.json()
    return context.json(notify(users.find({ email })!.id, notice))
  })
  app.post('/test/answer', async (context) => {
    const { email, ...piece } = await context.req.json()
    return context.json(sendLive(users.find({ email })!.id, 'AiChat', piece) ?? false)
  })
  app.post('/test/version', async (context) => {
    const { platform, ...version } = await context.req.json()
    publish(String(platform), version)
    return context.json(version)
  })
}
