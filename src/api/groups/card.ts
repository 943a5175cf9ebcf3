import { defineGroup, get, post, put } from '../table.ts'

/** The user's own business card. */
export const card = defineGroup({
  look: get('namecard', ''),
  create: get('namecard/create', ''),
  edit: get('namecard/edit', ''),
  save: post('namecard'),
  modify: put('namecard'),
  getNcQrcode: get('getNcQrcode', ''),
  showNameCard: get('showNameCard'),
})
