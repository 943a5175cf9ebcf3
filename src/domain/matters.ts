/** A case, a project or a client: what the app calls a matter, with the numbers by which the server knows its kind. */
export type MatterType = 1 | 2 | 3

interface MatterKind {
  name: 'case' | 'project' | 'client'
  word: string
  /** For the rights on one matter. */
  link_type: 2 | 3 | 4
}

export const matterKinds: Record<MatterType, MatterKind> = {
  1: { name: 'case', word: '案件', link_type: 2 },
  2: { name: 'project', word: '项目', link_type: 3 },
  3: { name: 'client', word: '客户', link_type: 4 },
}

/** A page to open. The scope names the matter whose rights are asked before. */
export interface Target {
  path: string
  query: Record<string, unknown>
  scope?: { link_type: 2 | 3 | 4; link_id: string }
}

/** The details page of a matter. */
export function matterTarget(type: MatterType, id: number | string, code: string): Target {
  const { name, link_type } = matterKinds[type]
  return { path: `packageHome/pages/${name}/details/index`, query: { id, code, type }, scope: { link_type, link_id: code } }
}
