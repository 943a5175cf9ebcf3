import type { Socket } from 'socket.io-client'
import { watch } from 'vue'
import { api, quietly } from '@/api'
import { emit, modal } from '@/container'
import { type AppMessage, isAboutSchedule, noticeTarget, tellsOfDeletion } from '@/domain/people/notices'
import { socket_port } from '@/settings'
import { state } from '@/store'
import { openTarget } from './open'

let socket: Socket | undefined
let opening = 0

function closeChannel() {
  opening++
  socket?.disconnect()
  socket = undefined
}

/** Opens the page that a notice is about. */
export function toMsgDetail(notice: AppMessage) {
  const target = noticeTarget(notice)
  if (target) void openTarget(target)
}

async function show(notice: AppMessage) {
  const deleted = tellsOfDeletion(notice)
  const answer = await modal({ text: notice.action, cancel: deleted ? false : undefined })
  if (answer === 'confirm' && !deleted) toMsgDetail(notice)
}

/** Opens the one live channel of the signed-in user; a former one closes. */
export async function initSocket() {
  closeChannel()
  const userId = state.user_info.user?.id
  if (!userId) {
    console.error('未登录，无法初始化socket')
    return
  }
  const mine = opening
  const { io } = await import('socket.io-client')
  if (mine !== opening) return
  const channel = io(socket_port)
  socket = channel
  channel.on('connect', () => {
    localStorage.setItem('socketId', channel.id!)
    // Tells the server which user the connection belongs to. An error has been shown by the request already.
    quietly(() => api.user.getVInfo({ sid: channel.id })).catch(() => undefined)
  })
  channel.on(`user_${userId}`, (notice: AppMessage) => {
    if (isAboutSchedule(notice)) emit('scheduleChanged')
    void show(notice)
  })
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
