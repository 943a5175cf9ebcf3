import type { MatterType } from '../matters/matters'

/** A money record with the filing of its matter. `firmcase_info` is missing when the matter was never filed, or the filing was refused. */
export interface FiledMoney {
  linktype: MatterType
  firmcase_info?: { id?: number; code: string; status: number }
}

/** The dialog for a matter whose filing is missing or has not passed. `request` is the code of the open request; without it a new one starts. */
interface FilingDialog {
  text: string
  confirm: string
  request?: string
}

const PASSED_STATUS = 2

/**
 * Money goes through a firm only after the filing of its matter has passed; clients need no filing. Returns the dialog if it is missing.
 * With `anyState` any filing is enough, even an open one.
 */
export function findMissingFiling({ linktype, firmcase_info: filing }: FiledMoney, { anyState = false } = {}): FilingDialog | undefined {
  if (linktype === 3 || (anyState ? filing : filing?.status === PASSED_STATUS)) return undefined
  const [matterWord, filingWord] = linktype === 1 ? ['案件', '立案'] : ['项目', '立项']
  const reason = `暂无法操作，原因：该记录对应的${matterWord}`
  return filing
    ? { text: `${reason}正在${filingWord}审核过程中~`, confirm: '去查看', request: filing.code }
    : { text: `${reason}尚未成功${filingWord}，请先进行${filingWord}操作~`, confirm: `去${filingWord}` }
}
