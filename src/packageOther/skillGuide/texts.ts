import { token_prefix } from '@/settings'

export const skills = [
  {
    title: '案件与阶段',
    icon: 'tab-case',
    action: '查询 / 更新',
    text: '按关键词、状态、类型查案件，查看详情、当事人、阶段与财务信息。',
    tags: ['案件列表', '阶段', '详情'],
  },
  {
    title: '日程与办案记录',
    icon: 'tab-schedule',
    action: '统一入口',
    text: '创建日程、待办、办案记录，自动识别案件、项目、客户并建立关联。',
    tags: ['日程', '办案记录', '工时'],
  },
  {
    title: '客户与项目',
    icon: 'client',
    action: '先取表单',
    text: '创建前读取表单 schema，按动态枚举和分类树完成信息确认。',
    tags: ['客户', '项目', '联系人'],
  },
  {
    title: '财务与收款',
    icon: 'tab-finance',
    action: '摘要 / 明细',
    text: '查看应收款、收款记录和财务摘要，按日期、状态、关联资源筛选。',
    tags: ['应收款', '待收款', '逾期'],
  },
]

export const examples = [
  { label: '查询', request: '程远诉青禾建材的案子办到哪一步了？', text: '搜索案件后进入案件详情，返回阶段、状态、当事人和相关记录。' },
  {
    label: '日程',
    request: '明天上午九点半，青禾建材案开庭，帮我记到日程里。',
    text: '先搜索案件拿到 ID，再创建关联案件的 calendar 记录。',
  },
  { label: '记录', request: '记一下，今天和客户程远沟通了调解方案。', text: '识别为客户联系记录，搜索客户并写入对应 linkid。' },
  { label: '财务', request: '今年还有哪些款没有收回来？', text: '使用收款记录状态和日期范围筛选，不使用无效参数。' },
]

export const steps = [
  {
    title: '在 OA 生成 PAT Token',
    text: `登录电脑端，在个人设置的“AI 管理”中生成个人访问令牌，令牌以 ${token_prefix} 开头。`,
  },
  { title: '配置 API 地址和令牌', text: '把 API_BASE_URL 与 PAT_TOKEN 写入 Skill 配置。' },
  { title: '开始处理业务请求', text: '直接用日常语言查询、创建、更新，涉及高风险变更时先确认再执行。' },
]

export const questions = [
  {
    question: '提示令牌无效或已过期怎么办？',
    answer: '请重新领取一个令牌，完整复制后替换原来的内容，不要留下示例中的占位文字。',
  },
  {
    question: '为什么创建日程前要先搜索？',
    answer: '日程需要关联真实的案件、项目或客户。先搜索拿到对应的 ID，才不会记到别的事项下。',
  },
  {
    question: '为什么查询财务时要带筛选条件？',
    answer: '应收款和收款记录不带条件时会返回全部数据。请说明日期、状态或关联对象，结果会更快、更准。',
  },
  {
    question: '可以让助手删除业务数据吗？',
    answer: '暂时不可以。需要删除时，请在电脑端或手机应用中操作。',
  },
]
