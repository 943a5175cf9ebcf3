/** Addresses and names that are fixed when the app is built. */

// In a browser the page comes from the server itself; a phone's build names the server in VITE_SERVER.
const server = new URL(import.meta.env.VITE_SERVER || globalThis.location?.href || 'http://localhost')

export const server_base_url = `${server.origin}/api/`
/** The start of the address of pictures with a relative path, and of web pages that the app shows. */
export const img_url = `${server.origin}/`
/** Stored files. */
export const oss_url = `${server.origin}/oss/`
export const socket_port = `${server.origin.replace(/^http/, 'ws')}/`
/** The host whose cookies are sent with the requests. */
export const storage_domain = server.hostname

export const storage_prefix = 'oa_storage_'
export const cookie_prefix = 'oa_storage_'
/** In milliseconds, for requests, uploads and downloads alike. */
export const network_timeout = 60_000

/** The mobile web site; it ends in "/". */
export const wap_url: string = import.meta.env.VITE_WAP_URL || `${img_url}wap/`
export const agreement_url = `${img_url}serve`
export const privacy_url = `${img_url}privacy`
export const account_deletion_url: string = import.meta.env.VITE_ACCOUNT_DELETION_URL || `${img_url}account-deletion`

/** The web site that finds courts, offices and other institutions. */
export const institution_search_url: string = import.meta.env.VITE_INSTITUTION_SEARCH_URL || `${server.origin}/institutions`

/** The address of the Android package, if the server's version answer has no `url`. */
export const package_url: string = import.meta.env.VITE_PACKAGE_URL || `${img_url}download/morvane.apk`
/** The app's number in the iOS store. */
export const store_id: string = import.meta.env.VITE_STORE_ID || ''

export const mini_program_id: string = import.meta.env.VITE_MINI_PROGRAM_ID || ''
export const share_picture_url: string = import.meta.env.VITE_SHARE_PICTURE_URL || `${img_url}static/share.png`
export const invite_picture_url: string = import.meta.env.VITE_INVITE_PICTURE_URL || `${img_url}static/invite.png`
/** WeChat's id for this app, and the link by which WeChat returns to the app on iOS. Without both, WeChat is not used. */
export const wechat_app_id: string = import.meta.env.VITE_WECHAT_APP_ID || ''
export const wechat_universal_link: string = import.meta.env.VITE_WECHAT_UNIVERSAL_LINK || ''
/** The address that turns the code of a WeChat sign-in into the account. The app's WeChat secret stays on that server. */
export const wechat_account_url: string = import.meta.env.VITE_WECHAT_ACCOUNT_URL || `${server_base_url}wechatAccount`
/** "on" when the shells know a push service: `google-services.json` for Android, the push capability for iOS. */
export const push_service = import.meta.env.VITE_PUSH_SERVICE === 'on'
/** The operator's customer-service chat. */
export const enterprise_id: string = import.meta.env.VITE_ENTERPRISE_ID || ''
export const enterprise_chat_url: string = import.meta.env.VITE_ENTERPRISE_CHAT_URL || ''
export const service_phone: string = import.meta.env.VITE_SERVICE_PHONE || '400-000-0000'

/** The skill for external AI agents, the open API that it uses, and its tutorial. */
export const skill_url: string = import.meta.env.VITE_SKILL_URL || `${img_url}open-api/SKILL.md`
export const open_api_url: string = import.meta.env.VITE_OPEN_API_URL || `${img_url}open-api/v1`
export const skill_tutorial_url: string = import.meta.env.VITE_SKILL_TUTORIAL_URL || `${img_url}open-api`
export const token_name = 'morvane'
export const token_prefix = 'mpat_'
