export interface WechatAccount {
  openid: string
  unionid?: string
  access_token: string
}
export const signInWithWechat = async (): Promise<WechatAccount | undefined> => undefined
export const signInWithApple = async (): Promise<{ openId: string }> => ({ openId: '' })
