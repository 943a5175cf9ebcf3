import { navigateTo, toast } from '@/container'
import { type MatterType, matterTarget, type PageTarget } from '@/domain/matters/matters'
import { type AppMessage, isAboutDeletion, noticeTarget } from '@/domain/people/notices'

export const openTarget = ({ path, query, scope }: PageTarget) => navigateTo(path, query, scope)

/** Opens a case, a project or a client, if the user may see it. */
export const openMatter = (type: MatterType, id: number | string, code: string) => openTarget(matterTarget(type, id, code))

/** Opens the page of a message. If its record was deleted, shows a toast and returns false. */
export function openMessage(message: AppMessage & { typet_text: string }): boolean {
  if (isAboutDeletion(message)) {
    toast(`该条${message.typet_text}已被删除`, { duration: 800, mask: true })
    return false
  }
  const target = noticeTarget(message)
  if (target) void openTarget(target)
  return true
}
