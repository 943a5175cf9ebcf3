export const leaveApp = () => undefined
export const onBackKey = (_pressed: () => void) => undefined
export const onForeground = (shown: () => void) => document.addEventListener('visibilitychange', () => document.hidden || shown())
export async function installPackage(url: string): Promise<'download' | 'install' | undefined> {
  open(url)
  return undefined
}
export const openStorePage = () => undefined
