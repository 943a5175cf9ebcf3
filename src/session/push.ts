export const MessagePush = async () => undefined
