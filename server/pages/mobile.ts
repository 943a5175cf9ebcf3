import { page } from './page.ts'

/** The start page of the web site for phones. */
export const mobilePage = () =>
  page(
    'Morvane',
    `<h1>Morvane</h1>
<div class="card"><p><b>让案件管理更高效 · 团队协作更轻松</b></p>
<p>案件、项目、客户、日程、财务与审批，律师在手机和电脑上随时办理。</p></div>
<div class="card"><a class="row" href="../serve">服务协议</a><a class="row" href="../privacy">隐私政策</a><a class="row" href="../account-deletion">注销账户</a></div>`,
  )
