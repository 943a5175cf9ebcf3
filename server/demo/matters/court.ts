import { sealTerm } from '../../../src/domain/matters/court/preservations.ts'
import { caseProcedures } from '../../matters/caseParts.ts'
import { executions } from '../../matters/court/executions.ts'
import { trials } from '../../matters/court/hearings.ts'
import { preservations } from '../../matters/court/preservations.ts'
import { undertakers } from '../../matters/court/undertakers.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { type Case, cases } from '../../matters/matters.ts'
import { addItem } from '../../schedule/items.ts'
import type { DemoFirm } from '../people.ts'
import { addHours, moveToWorkday } from '../schedule/hearings.ts'
import { dayFromToday } from '../units.ts'

/** Adds court procedures and records to some of the cases: one waits for its hearing, one is being enforced. */
export function seedCourt(
  { firm, people }: DemoFirm,
  { freightCase, labourCase, criminalCase }: { freightCase: Case; labourCase: Case; criminalCase: Case },
) {
  const chen = people.陈立!
  const zhou = people.周敏!
  const year = dayFromToday(0).slice(0, 4)

  /** Fills in the procedure that the case has already. */
  const fillProcedure = ({ id: cid }: Case, data: Record<string, string | number>) => {
    const { id } = caseProcedures.find({ cid })!
    caseProcedures.update(id, { data })
    cases.update(cid, { anhao: String(data.anhao ?? '') })
    refreshSearch(1, cid)
    return id
  }
  const toProcedureData = (name: string, anhao: string, otherFields: Record<string, string | number>) => ({
    anhao: `（${year}）${anhao}号`,
    unit_type: 1,
    unit_name: name,
    unit_area: '330000,330100',
    sl_type: 1,
    ...otherFields,
  })
  const addUndertaker = (cid: number, related_process_id: number, name: string, job: string, phone: string, otherFields = {}) =>
    undertakers.insert({ cid, related_process_id, name, job, phone, class: '', address: '', remark: '', ...otherFields })

  const freightProcedureId = fillProcedure(
    freightCase,
    toProcedureData('杭州市西湖区人民法院', '浙0106民初3187', {
      la_time: dayFromToday(-48),
      trial_time: moveToWorkday(`${dayFromToday(3)} 14:00`),
    }),
  )
  addUndertaker(freightCase.id, freightProcedureId, '方致远', '鉴定人', '')
  addUndertaker(freightCase.id, freightProcedureId, '罗嘉', '书记员', '0571-87650326', { class: '民二庭' })
  addUndertaker(freightCase.id, freightProcedureId, '徐文静', '法官', '0571-87650318', {
    class: '民二庭',
    address: '杭州市西湖区文二西路 1 号',
    remark: '上午多在开庭，下午三点后联系',
  })
  const preservationFields = {
    cid: freightCase.id,
    user_id: chen.id,
    applicant: '杭州禾岸家居有限公司',
    respondent: '鲲远物流有限公司',
    unit: '杭州市西湖区人民法院',
    judge: '徐文静',
    cf_date: dayFromToday(-40),
    remind_type: 3,
    status: 2,
  }
  preservations.insert({
    ...preservationFields,
    ...sealTerm(1, preservationFields.cf_date),
    p_type: 1,
    bq_amount: 80_000_000,
    cds_num: `（${year}）浙0106民初3187号之一`,
    remark: '',
  })
  preservations.insert({
    ...preservationFields,
    ...sealTerm(4, preservationFields.cf_date),
    p_type: 4,
    bq_amount: 48_650_000,
    cds_num: '',
    remark: '重型货车三辆，停于余杭区仓库',
  })
  const exchangeTime = moveToWorkday(`${dayFromToday(-12)} 09:30`)
  addItem({
    org_id: firm.id,
    title: '证据交换',
    content: '西湖区法院第三法庭',
    type: 1,
    linkid: freightCase.id,
    htime: exchangeTime,
    endtime: addHours(exchangeTime, 2),
    huser: chen.id,
    assit: String(zhou.id),
    hstatus: 1,
  })
  trials.insert({
    cid: freightCase.id,
    start_time: exchangeTime,
    type: 2,
    lawyers: chen.id,
    address: '西湖区法院第三法庭',
    arguments: '货损发生在运输途中还是装卸阶段；损失金额如何认定',
    mine_view: '签收单已注明外包装破损，承运人应当赔偿实际损失',
    other_view: '托运人包装不当，且未声明保价',
    judge_view: '要求双方补充运单原件和装卸记录',
    summary: '开庭前提交补充证据清单，考虑申请货损鉴定',
  })

  const labourProcedureId = fillProcedure(
    labourCase,
    toProcedureData('杭州市余杭区人民法院', '浙0110民初5520', {
      la_time: dayFromToday(-30),
      trial_time: moveToWorkday(`${dayFromToday(12)} 09:00`),
      sl_type: 2,
    }),
  )
  addUndertaker(labourCase.id, labourProcedureId, '沈岚', '审判员', '0571-86221170', { class: '速裁庭' })
  preservations.insert({
    ...preservationFields,
    cid: labourCase.id,
    user_id: zhou.id,
    applicant: '林晓峰',
    respondent: '云栈科技有限公司',
    unit: '杭州市余杭区人民法院',
    judge: '沈岚',
    p_type: 1,
    bq_amount: 28_600_000,
    cf_date: dayFromToday(-28),
    ...sealTerm(1, dayFromToday(-28)),
    cds_num: '',
    remark: '',
  })

  const criminalProcedureId = fillProcedure(criminalCase, {
    unit_name: '杭州市余杭区人民检察院',
    unit_area: '330000,330100',
    la_time: dayFromToday(-20),
  })
  addUndertaker(criminalCase.id, criminalProcedureId, '叶枫', '检察官/公诉人', '0571-89391200')

  const closedCase = cases.find({ case_name: '临江置业诉宏图建设工程施工合同纠纷案' })!
  fillProcedure(closedCase, toProcedureData('杭州市上城区人民法院', '浙0102民初811', { la_time: dayFromToday(-300) }))
  const { anhao, ...authority } = toProcedureData('杭州市上城区人民法院', '浙0102执2046', { la_time: dayFromToday(-45) })
  caseProcedures.insert({
    cid: closedCase.id,
    process_code: 'execution',
    process_text: '执行',
    data: { anhao, ...authority },
    created_at: `${dayFromToday(-45)} 10:00:00`,
  })
  cases.update(closedCase.id, { process_text: '执行', anhao })
  refreshSearch(1, closedCase.id)
  const executionFields = { cid: closedCase.id, unit: '杭州市上城区人民法院', anhao, zx_date: dayFromToday(-45) }
  executions.insert({
    ...executionFields,
    type: 1,
    status: 1,
    require: '冻结并划拨被执行人名下存款 8,460,000 元及迟延履行利息',
    remark: '已划拨 3,120,000 元',
  })
  executions.insert({ ...executionFields, type: 5, status: 0, require: '对被执行人及其法定代表人限制高消费', remark: '' })
}
