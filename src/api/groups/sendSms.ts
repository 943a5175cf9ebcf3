import { defineGroup, post } from '../table.ts'

/** Codes by SMS, and resetting the password with one. */
export const sendSms = defineGroup({
  sendSms: post('sendSms'),
  forget: post('user/forget'),
  checkRepwd: post('user/checkRepwd'),
})
