import type { Query } from '@/container'
import type { MatterType } from '@/domain/matters/matters'
import type { MatterChoice } from '@/store/types'

/** A matter to which money belongs, with the organisation that keeps it. */
export interface MoneyMatter extends MatterChoice {
  linktype: MatterType
  org_id: number
}

/** The matter from whose page the form of a new record was opened. */
export const matterFromQuery = ({ linktype, linkid, link_name, org_id }: Query): MoneyMatter | undefined =>
  link_name ? { linktype: Number(linktype) as MatterType, id: Number(linkid), title: link_name, org_id: Number(org_id) } : undefined
