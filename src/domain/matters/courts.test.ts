import { expect, it } from 'vitest'
import { courtList } from '@/data/courts'
import { regionTree } from '@/data/regions'
import { areaText, courtOfCaseNumber } from './courts'

it.each([
  ['(2024)京0108民初123号', '北京市海淀区人民法院', ['北京', '北京市']],
  ['(2023)京01民终9号', '北京市第一中级人民法院', ['北京', '北京市']],
  ['(2022)最高法民申1号', '最高人民法院', ['北京', '北京市']],
  ['(2026)津03民终7号', '天津市第三中级人民法院', ['天津', '天津市']],
  ['(2026)陕0103民初8号', '西安市碑林区人民法院', ['陕西省', '西安市']],
  ['(2024)兵06民终3号', '新疆生产建设兵团第六师中级人民法院', ['新疆维吾尔自治区']],
  ['(2024)冀民终5号', '河北省高级人民法院', ['河北省']],
  ['(2025)京财保1号', '北京市高级人民法院', ['北京', '北京市']],
  ['(2024)吉76民终5号', '长春林区中级法院', []],
  ['（2026） 浙 0106 民初 6 号', '杭州市西湖区人民法院', ['浙江省', '杭州市']],
  ['(2026)浙0199民初6号', undefined, undefined],
  ['浙杭西劳人仲案〔2026〕12号', undefined, undefined],
  ['2024年第5号', undefined, undefined],
])('%s is a number of %s', async (anhao, cname, regions) => {
  const court = courtOfCaseNumber(anhao, await courtList(), await regionTree())
  expect(court?.cname).toBe(cname)
  expect(court?.regions.map(({ shortName }) => shortName)).toEqual(regions)
})

it.each([
  ['330000,330100', '浙江省杭州市'],
  ['310000,310100', '上海'],
  ['330000', '浙江省'],
  ['', ''],
])('the area %s is called "%s"', async (area, text) => {
  expect(areaText(area, await regionTree())).toBe(text)
})
