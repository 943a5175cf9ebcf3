/** One entry of the directory of detention centres. */
export interface DetentionCentre {
  name: string
  detail_address: string
  /** Several numbers are joined by "、". */
  contact_info: string
  province_name: string
  city_name: string
}
