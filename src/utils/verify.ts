const patterns = {
  phone: /^1[1-9]\d{9}$/,
  email: /^[\w-]+(\.[\w-]+)*@([\w-]+\.)+[a-zA-Z]{2,7}$/,
}
export const tools_verify = {
  checkStr: (text: string, kind: keyof typeof patterns) => patterns[kind].test(text),
}
