import { refuse } from '../../refusal.ts'
import { defineTable, run } from '../../storage/db.ts'
import { type OpenedMatter, registerMatterRecords } from '../access/door.ts'
import type { MatterType } from '../matters.ts'

/** A stage of a case or a project; its handling records are sorted into them. */
export interface Stage {
  id: number
  type: MatterType
  cid: number
  name: string
  /** 1 for the current stage. */
  active: 0 | 1
}
export const stages = defineTable<Stage>('stages', { type: 'integer', cid: 'integer', name: 'text', active: 'integer' }, ['cid, type'])
export const stageOf = registerMatterRecords(stages, 'type', 'cid')

/** The right to add stages also covers changing and deleting them. */
export function needStageRight<O extends OpenedMatter>(opened: O): O {
  if (opened.type === 3) refuse('客户没有阶段')
  opened.rights.need(opened.type === 1 ? 'addCaseStage' : 'addProjectStage')
  return opened
}

const MAX_STAGE_NAME_LENGTH = 10
export function readStageName(text: string | undefined): string {
  const name = text?.trim() || refuse('阶段名称为必填项')
  return name.length > MAX_STAGE_NAME_LENGTH ? refuse(`阶段名称不能超过${MAX_STAGE_NAME_LENGTH}个字`) : name
}

/** A matter is in one stage at a time, or in none. */
export function setCurrentStage({ id, type, cid }: Stage, active: boolean) {
  if (active) run('UPDATE stages SET active = 0 WHERE type = ? AND cid = ?', [type, cid])
  stages.update(id, { active: active ? 1 : 0 })
}
