export const pushClientId = async () => 'browser'
export const clearNotifications = async () => undefined
