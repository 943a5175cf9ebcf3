export interface Tile {
  title: string
  /** One of icons/tools. */
  drawing: string
  colour?: 'blue' | 'amber'
}

const money = (title: string, drawing: string, page: string) => ({
  title,
  drawing,
  colour: 'amber' as const,
  path: `packageTool/${page}/index`,
})

export const calculators: (Tile & { path: string })[] = [
  money('律师费', 'briefcase', 'law-fee'),
  money('诉讼费', 'gavel', 'suit-fee'),
  money('逾期利息', 'interest', 'over-fee'),
  money('司法鉴定', 'microscope', 'judicial-fee'),
  money('公证费', 'notarised', 'notary-fee'),
  money('仲裁费', 'scales', 'arbitration-fee'),
  money('房屋还贷', 'home-loan', 'house-fee'),
  money('拍卖佣金', 'auction', 'auction-fee'),
  money('工伤赔偿', 'helmet', 'injury-fee'),
  money('房产分割', 'home-division', 'divide-fee'),
  money('违约金', 'breach', 'break-fee'),
  { title: '天数计算', drawing: 'days', path: 'packageTool/day-count/index' },
]
