export interface Court {
  /** The full name. */
  cname: string
  /** As written in case numbers. */
  code: string
  /** The division code of the court's area; empty for some special courts. */
  area_code: number | ''
  area: string
}

/** The People's Courts; the table loads when it is first needed. */
export const courtList = async (): Promise<Court[]> => (await import('./court-list.json')).default as Court[]
