/** A piece of work on a matter, as the matter lists it; it stands in the schedule too. */
export interface HandlingRecord {
  rcode: string
  title: string
  content: string
  /** When it is due, as a text; empty without a time. */
  htime: string
  /** 1 done. */
  hstatus: 0 | 1
  /** The matter to which it belongs. */
  linkid: number
  huser_text: string
  assit_text: string
  /** The user collaborates from outside and has written this record: they may change and delete it. */
  is_own?: boolean
}
