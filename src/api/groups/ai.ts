import { defineGroup, get, post, put } from '../table.ts'

/** The assistant: chats, filling forms, personal access tokens. */
export const ai = defineGroup({
  aiChatMap: get('aiChat/map', ''),
  getAiChat: get('aiChat'),
  saveAiChat_2: post('aiChat/2.0'),
  putAiChat: put('aiChat'),
  getFileContent: get('aiChat/getFileContent'),
  getFormDataFromAi: post('aiChat/formData/2.0'),
  patScopes: get('user/pat/scopes', ''),
  patCreate: post('user/pat'),
})
