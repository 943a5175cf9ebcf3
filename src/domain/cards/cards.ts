/** What somebody hands to others. Texts that are not given are empty. */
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
  ...{ name: '', job: '', telphone: '', mobile: '', email: '', address: '', tags: '', img_path: '', firm_name: '', firm_logo: '' },
})

export const namesIn = (text: string) => text.split(',').filter(Boolean)

/** The card that an address names: by its code, or by the text of a QR code, which goes on behind an "&". */
export const codeIn = ({ code, scene = '' }: { code?: string; scene?: string }) => code || scene.split('&')[0]!

/** A text that is longer than this ends in full stops. */
export const cut = (text: string, longest: number) => (text.length > longest ? `${text.slice(0, longest)}...` : text)
