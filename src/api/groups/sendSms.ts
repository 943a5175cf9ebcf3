import { group, post } from '../table.ts'

/** Codes by SMS, and resetting the password with one. */
export const sendSms = group({
  sendSms: post('sendSms'),
  forget: post('user/forget'),
  checkRepwd: post('user/checkRepwd'),
})
