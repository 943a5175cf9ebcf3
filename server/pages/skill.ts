import { page } from './page.ts'

/** The guide to the open API for AI agents. */
export { default as skill } from './SKILL.md?raw'

export const skillPage = page(
  'Morvane Skill',
  `<h1>让 AI 助手使用 Morvane</h1>
<p class="card">在 Morvane 应用中领取令牌并复制提示词，发送给能够访问网络的 AI 助手。它会读取 <a href="/open-api/SKILL.md">Skill</a>，之后您就可以直接用日常语言查案件、排日程、记录工作、查看收款。</p>
<p class="card">助手以您本人的权限查询和新建，看到的内容会交给助手所用的 AI 服务。令牌 60 天后失效；修改 Morvane 密码会立即作废所有令牌。请勿把令牌交给他人。</p>`,
)
