import { expect, it } from 'vitest'
import prices from '@/data/appraisal-prices.json'
import { appraisalPrices } from './appraisal'

it('holds the categories of both regions with their price tables', () => {
  const sizes = prices.regions.flatMap(({ code, groups }) =>
    groups.map(({ label, children }) => `${code} ${label} ${children.map(({ value, rows }) => `${value}:${rows.length}`).join(' ')}`),
  )
  expect(sizes).toEqual([
    '1 法医类 11:17 12:16 13:16 14:9 15:6 16:7',
    '1 物证类 21:13 22:1 23:30 24:16',
    '1 声像资料类 31:21 32:22',
    '2 法医类 11:19 12:18 13:19 14:10 15:9 16:3',
    '2 物证类 21:14 22:27 23:21',
    '2 声像资料类 31:33 32:21',
  ])
})

it.each([
  ['北京', '法医类-法定病理鉴定', 0, { name: '早期尸表检验', unitprice: '500/具', desc: '死亡后24小时以内，含照相、录像' }],
  ['北京', '法医类-法定病理鉴定', 8, { unitprice: '500~1000/例', desc: '心、脑器官每例1000元，其他器官每例500元' }],
  ['北京', '物证类-痕迹鉴定-手印鉴定（涉及财产)', 0, { unitprice: '800元/枚', desc: '涉及财产10万元以下，按标准价收费' }],
  ['北京', '物证类-痕迹鉴定-其它', 0, { name: '手印鉴定', unitprice: '800/枚' }],
  ['辽宁', '法医类-法定病理鉴定', 7, { name: '单个器官肉眼大体检查', unitprice: '1200（心、脑）600（其他）/个' }],
  ['辽宁', '物证类-文书物证鉴定', 13, { name: '其他费用说明', unitprice: '' }],
  ['辽宁', '物证类-痕迹物证鉴定', 0, { name: '手印形成方式鉴定' }],
  ['辽宁', '物证类-痕迹物证鉴定', 5, { name: '以上其他费用说明', unitprice: '' }],
  ['辽宁', '物证类-微量物证鉴定', 0, { name: '显微镜检验' }],
  ['辽宁', '物证类-微量物证鉴定', 20, { name: '检验结果的综合分析' }],
  ['辽宁', '声像资料类-声像资料鉴定', 1, { name: '录音内容辨听', unitprice: '1500/20分钟' }],
])('the appraisal prices of %s for %s have the published row %i', (region, category, at, row) => {
  expect(appraisalPrices(region, category)[at]).toMatchObject(row)
})
