import type { DetentionCentre } from '../../src/domain/places/detentionCentres.ts'

const createCentre = (province_name: string, city_name: string, contact_info: string, detail_address = '示例路1号'): DetentionCentre => ({
  name: `示例看守所（${city_name}）`,
  detail_address,
  contact_info,
  province_name,
  city_name,
})

/** Marked as examples, with numbers and addresses that belong to nobody: a wrong one would send a lawyer astray. */
export const detentionCentres = [
  createCentre('湖北省', '武汉市', '027-00000001、027-00000002'),
  createCentre('浙江省', '杭州市', '0571-00000001', '余杭区示例大道88号'),
  createCentre('浙江省', '宁波市', '0574-00000001'),
  createCentre('北京', '北京市', '010-00000001', '朝阳区示例街12号'),
  createCentre('上海', '上海市', '021-00000001', '浦东新区示例路200号'),
  createCentre('广东省', '广州市', '020-00000001'),
  createCentre('广东省', '深圳市', '0755-00000001'),
  createCentre('四川省', '成都市', '028-00000001', ''),
  createCentre('重庆', '重庆市', '023-00000001'),
  createCentre('陕西省', '西安市', '029-00000001'),
  createCentre('新疆维吾尔自治区', '乌鲁木齐市', '0991-00000001'),
  createCentre('浙江省', '义乌市', '0579-00000001'),
]
