import type { MatterType } from '../matters/matters'

/** A record of money with the filing of its matter; missing when the matter was never filed. */
export interface FiledMoney {
  linktype: MatterType
  firmcase_info?: { id?: number; code: string; status: number }
}

/** What the user is told, and where the way goes on: to the request that is open, or to a new one. */
interface Unfiled {
  text: string
  confirm: string
  request?: string
}

const PASSED = 2

/**
 * Money goes through the firm only once it has taken the matter on; clients are not filed. Says what is missing.
 * With `anyState` it is enough that the firm was asked.
 */
export function missingFiling({ linktype, firmcase_info: filing }: FiledMoney, { anyState = false } = {}): Unfiled | undefined {
  if (linktype === 3 || (anyState ? filing : filing?.status === PASSED)) return undefined
  const [matter, deed] = linktype === 1 ? ['案件', '立案'] : ['项目', '立项']
  const reason = `暂无法操作，原因：该记录对应的${matter}`
  return filing
    ? { text: `${reason}正在${deed}审核过程中~`, confirm: '去查看', request: filing.code }
    : { text: `${reason}尚未成功${deed}，请先进行${deed}操作~`, confirm: `去${deed}` }
}
