/** A business card that users share. Fields without a value are empty texts. */
export interface BusinessCard {
  name: string
  job: string
  telphone: string
  mobile: string
  email: string
  address: string
  /** Joined by ",". */
  tags: string
  img_path: string
  firm_name: string
  firm_logo: string
}
export const emptyCard = (): BusinessCard => ({
  name: '',
  job: '',
  telphone: '',
  mobile: '',
  email: '',
  address: '',
  tags: '',
  img_path: '',
  firm_name: '',
  firm_logo: '',
})

export const splitNames = (text: string) => text.split(',').filter(Boolean)

/** The card's code in the query of a page: `code`, or the part of a QR code's `scene` before the "&". */
export const readCardCode = ({ code, scene = '' }: { code?: string; scene?: string }) => code || scene.split('&')[0]!

export const truncateText = (text: string, maxLength: number) => (text.length > maxLength ? `${text.slice(0, maxLength)}...` : text)
