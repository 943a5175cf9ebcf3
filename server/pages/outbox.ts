import { activationAddress, type latestCodes } from '../people/codes.ts'
import type { latestLetters } from '../people/letters.ts'
import { escapeHtml, page } from './page.ts'

const purposes: Record<string, string> = {
  team: '创建团队',
  firm: '创建律所',
  mobile: '绑定手机号',
  login: '登录',
  password: '找回密码',
  register: '注册',
  activate: '激活邮箱',
}

/** The demonstration sends no SMS and no mail: what it would send is read here. */
export const outboxPage = (codes: ReturnType<typeof latestCodes>, letters: ReturnType<typeof latestLetters>, site: string) =>
  page(
    '发件箱',
    `<h1>发件箱</h1><p class="quiet">演示环境不发送短信和邮件，验证码显示在这里。页面每5秒刷新。</p><div class="card">${
      codes
        .map(({ target, purpose, code, sent_at }) => {
          const link = purpose === 'activate' ? `<p><a href="${activationAddress(site, target, code)}">激活</a></p>` : ''
          return `<div class="row"><div>${escapeHtml(target)}<p class="quiet">${escapeHtml(purposes[purpose] ?? '验证邮箱')} ${escapeHtml(sent_at)}</p>${link}</div><b>${code}</b></div>`
        })
        .join('') || '<p class="quiet">还没有验证码</p>'
    }</div><h2>提醒</h2><div class="card">${
      letters
        .map(
          ({ target, text, sent_at }) =>
            `<div class="row"><div>${escapeHtml(text)}<p class="quiet">${escapeHtml(target)} ${escapeHtml(sent_at)}</p></div></div>`,
        )
        .join('') || '<p class="quiet">还没有提醒</p>'
    }</div>`,
    'setTimeout(() => location.reload(), 5000)',
  )
