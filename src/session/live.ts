import type { Socket } from 'socket.io-client'
import { watch } from 'vue'
import { api, quietly } from '@/api'
import { emit, modal } from '@/container'
import { type AppMessage, isAboutDeletion, isAboutSchedule, noticeTarget } from '@/domain/people/notices'
import { socket_port } from '@/settings'
import { state } from '@/store'
import { openTarget } from './open'
import { addDeviceId } from './push'
import { deviceId } from './ways'

let socket: Socket | undefined
let channelNumber = 0

function closeChannel() {
  channelNumber++
  socket?.disconnect()
  socket = undefined
}

/** Opens the page that a notice is about. */
export function toMsgDetail(notice: AppMessage) {
  const target = noticeTarget(notice)
  if (target) void openTarget(target)
}

async function showNotice(notice: AppMessage) {
  const isDeletion = isAboutDeletion(notice)
  const answer = await modal({ text: notice.action, cancel: isDeletion ? false : undefined })
  if (answer === 'confirm' && !isDeletion) toMsgDetail(notice)
}

/** Opens the one live channel of the signed-in user; a former one closes. */
export async function initSocket() {
  closeChannel()
  const userId = state.user_info.user?.id
  if (!userId) {
    console.error('未登录，无法初始化socket')
    return
  }
  const ownNumber = channelNumber
  const [{ io }] = await Promise.all([import('socket.io-client'), addDeviceId()])
  if (ownNumber !== channelNumber) return
  const channel = io(socket_port)
  socket = channel
  channel.on('connect', () => {
    localStorage.setItem('socketId', channel.id!)
    // Tells the server to whom the connection and the phone belong. An error has been shown by the request already.
    quietly(() => api.user.getVInfo({ sid: channel.id, ...(deviceId() && { device_id: deviceId() }) })).catch(() => undefined)
  })
  channel.on(`user_${userId}`, (notice: AppMessage) => {
    if (isAboutSchedule(notice)) emit('scheduleChanged')
    void showNotice(notice)
  })
  // A phone closes the channel while the app is in the background: notices may have been missed.
  channel.io.on('reconnect', () => emit('scheduleChanged'))
  channel.on('AiChat', ({ data }: { data: unknown }) => emit('AiChat_update', data))
}

// Closes the channel when the session ends, by the user or by the server.
watch(
  () => state.user_info.user?.id,
  (id) => {
    if (!id) closeChannel()
  },
  { flush: 'sync' },
)
