import { defineGroup, get, post, put } from '../table.ts'

/** Accounts: sign-in, registration, profile, bindings, spaces, rights and the version of the app. */
export const user = defineGroup({
  login: post('user/login'),
  userLogin: post('user/login'),
  register: post('user/register'),
  simpleRegister: post('user/simpleRegister'),
  appLogin: post('user/apploginByWx'),
  loginByAppleOpenid: post('user/loginByAppleOpenid'),
  getUser: get('user/me'),
  putUser: put('user/:id'),
  setpwd: post('user/setpwd'),
  getVInfo: get('getUserVinfo'),
  bindWx: post('user/bindWx'),
  bindWxapp: post('user/bindWxapp'),
  getAppVersion: get('getAppVersion/:id'),
  spaceList: get('user/spacelist', ''),
  switchspace: post('user/switchspace'),
  getPermission: get('user/permission'),
  sendSms: post('sendSms'),
  sendUnbindEmailCode: post('email/unbindMobile', ''),
  sendVerify: post('verification'),
  checkVerify: get('verification/:id', 'data id'),
  bindMobile: post('user/bindMobile'),
  sendActiveEmail: post('user/sendActiveEmail', ''),
})
