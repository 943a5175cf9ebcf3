/** A case, a project or a client: what the app calls a matter, with the numbers by which the server knows its kind. */
export type MatterType = 1 | 2 | 3

interface MatterKind {
  name: 'case' | 'project' | 'client'
  word: string
  /** As it stands in the names of rights: addCase, delProject. */
  rightNoun: 'Case' | 'Project' | 'Client'
  /** For the rights on one matter. */
  link_type: 2 | 3 | 4
  /** For comments on one matter. */
  comment_type: 5 | 6 | 7
  /** The fields of its record that hold its code and its name. */
  codeField: 'case_code' | 'pr_code' | 'code'
  nameField: 'case_name' | 'pr_name' | 'name'
}

export const matterKinds: Record<MatterType, MatterKind> = {
  1: { name: 'case', word: '案件', rightNoun: 'Case', link_type: 2, comment_type: 5, codeField: 'case_code', nameField: 'case_name' },
  2: { name: 'project', word: '项目', rightNoun: 'Project', link_type: 3, comment_type: 6, codeField: 'pr_code', nameField: 'pr_name' },
  3: { name: 'client', word: '客户', rightNoun: 'Client', link_type: 4, comment_type: 7, codeField: 'code', nameField: 'name' },
}

/** A page to open. The rights on the matter that `scope` names are loaded before. */
export interface PageTarget {
  path: string
  query: Record<string, unknown>
  scope?: { link_type: 2 | 3 | 4; link_id: string }
}

/** The pages that every kind of matter has. */
export const matterPage = (type: MatterType, page: 'create' | 'details/index' | 'details/child/base-info') =>
  `packageHome/pages/${matterKinds[type].name}/${page}`

/** The details page of a matter. */
export function matterTarget(type: MatterType, id: number | string, code: string): PageTarget {
  return {
    path: matterPage(type, 'details/index'),
    query: { id, code, type },
    scope: { link_type: matterKinds[type].link_type, link_id: code },
  }
}
