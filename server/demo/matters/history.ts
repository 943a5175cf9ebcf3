import { requests } from '../../approvals/requests.ts'
import { caseProcedures, parties } from '../../matters/caseParts.ts'
import { executions } from '../../matters/court/executions.ts'
import { trials } from '../../matters/court/hearings.ts'
import { preservations } from '../../matters/court/preservations.ts'
import { contacts } from '../../matters/handling/contacts.ts'
import { logEntries } from '../../matters/log/log.ts'
import { type Case, type Client, cases, clients, type MatterType, projects } from '../../matters/matters.ts'
import { expenses } from '../../money/expenses.ts'
import { invoices } from '../../money/invoices.ts'
import type { User } from '../../people/accounts.ts'
import { comments } from '../../people/comments.ts'
import { items } from '../../schedule/items.ts'
import { run } from '../../storage/db.ts'
import { now } from '../../time.ts'
import type { DemoFirm } from '../people.ts'
import { dayFromToday } from '../units.ts'

const mattersQuery = `
  SELECT 1 AS type, id, org_id, user_id, created_at, '新建了案件' AS deed, '' AS detail FROM ${cases.name}
  UNION ALL SELECT 2, id, org_id, user_id, created_at, '新建了项目', pr_name FROM ${projects.name}
  UNION ALL SELECT 3, id, org_id, user_id, created_at, '新建了客户', name FROM ${clients.name}`

/** The entries of the logs: matter, user, action, object and time. Where the user is NULL, it is the matter's host. */
const activitiesQuery = `
  SELECT type AS linktype, id AS linkid, user_id, deed AS name, detail, created_at FROM matters
  UNION ALL SELECT 1, cid, NULL, '添加了当事人', name, NULL FROM ${parties.name}
  UNION ALL SELECT 1, cid, NULL, '添加了案件程序', process_text, created_at FROM ${caseProcedures.name}
  UNION ALL SELECT 1, cid, user_id, '添加了财产保全', applicant, cf_date || ' 15:20' FROM ${preservations.name}
  UNION ALL SELECT 1, cid, lawyers, '添加了庭审记录', substr(start_time, 1, 10), substr(start_time, 1, 10) || ' 17:40' FROM ${trials.name}
  UNION ALL SELECT 1, cid, NULL, '添加了执行情况', anhao, zx_date || ' 16:10' FROM ${executions.name}
  UNION ALL SELECT 1, id, NULL, '办理了结案', '', j_time || ' 14:30' FROM ${cases.name} WHERE j_time <> ''
  UNION ALL SELECT 1, id, NULL, '办理了归档', '', g_time || ' 15:00' FROM ${cases.name} WHERE g_time <> ''
  UNION ALL SELECT linktype, linkid, add_uid, iif(linktype = 1, '提交了律所立案申请', '提交了律所立项申请'), '', created_at FROM ${requests.name} WHERE kind = 1 AND status <> 0
  UNION ALL SELECT linktype, linkid, add_uid, iif(kind = 8, '提交了结案申请', '提交了归档申请'), title, created_at FROM ${requests.name} WHERE kind IN (8, 9) AND status <> 0
  UNION ALL SELECT linktype, linkid, NULL, '添加了联系人', name, NULL FROM ${contacts.name}
  UNION ALL SELECT linktype, linkid, uid, '添加了支出', title, hdate || ' 17:30' FROM ${expenses.name}
  UNION ALL SELECT linktype, linkid, NULL, '添加了发票', title, date || ' 11:15' FROM ${invoices.name}
  UNION ALL SELECT type, linkid, huser, '完成了办理记录', title, htime FROM ${items.name} WHERE hstatus = 1
  UNION ALL SELECT type, linkid, huser, '添加了办理记录', title, datetime(htime, '-21 days') FROM ${items.name} WHERE hstatus = 0`

/** Fills the matters' logs as if everything had been entered on its day, and adds comments of colleagues. */
export function seedHistory(
  { firm, people }: DemoFirm,
  { freightCase, labourCase, furnitureClient }: { freightCase: Case; labourCase: Case; furnitureClient: Client },
) {
  run(
    `WITH matters AS (${mattersQuery}), deeds AS (${activitiesQuery})
     INSERT INTO ${logEntries.name} (linktype, linkid, user_id, org_id, home_id, name, detail, money, created_at)
     SELECT d.linktype, d.linkid, coalesce(d.user_id, m.user_id), ?, m.org_id, d.name, d.detail,
       CASE d.name WHEN '添加了支出' THEN 'Expense' WHEN '添加了发票' THEN 'Invioce' END,
       datetime(max(coalesce(d.created_at, m.created_at), m.created_at)) AS time
     FROM deeds d JOIN matters m ON m.type = d.linktype AND m.id = d.linkid
     WHERE time <= ? ORDER BY time, d.name <> m.deed`,
    [firm.id, now()],
  )

  const chen = people.陈立!
  const zhou = people.周敏!
  const lu = people.陆青!
  const he = people.何晓雨!
  const plantCase = cases.find({ case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案' })!
  const complianceProject = projects.find({ pr_name: '禾岸家居供应链合同合规专项' })!
  const commentRows: [MatterType, { id: number }, User, number, string][] = [
    [1, freightCase, zhou, 11, '对方在证据交换时承认收到过破损照片，笔录第 4 页。'],
    [1, freightCase, chen, 9, '货损鉴定申请已递交，等法院通知摇号时间。'],
    [1, freightCase, zhou, 2, '法院电话通知：鉴定机构下周选定，双方都要到场。@陈立'],
    [1, labourCase, he, 5, '加班记录已整理成表，还缺两个月的打卡截图 @周敏'],
    [1, plantCase, he, 30, '评估报告初稿已收到，在建厂房估值 1,870 万元。'],
    [1, plantCase, chen, 28, '先不要同意分期方案，等担保函的原件。'],
    [2, complianceProject, lu, 18, '采购框架合同的付款条件已和蒋宁确认，按 60 天改。'],
    [3, furnitureClient, lu, 8, '姚思远问续签的报价什么时候能给 @陈立'],
    [3, furnitureClient, chen, 6, '续签报价下周发给姚思远，顺便约第一季度的培训。'],
  ]
  for (const [type, { id: linkid }, user, days, content] of commentRows)
    comments.insert({ linktype: type + 4, linkid, user_id: user.id, content, created_at: `${dayFromToday(-days)} 16:45:00` })
}
