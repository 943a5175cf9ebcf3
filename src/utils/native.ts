type Platform = 'web' | 'android' | 'ios'

/** The shells put `Capacitor` on the window before the app starts; its library loads with the first plugin. */
export const platform = (): Platform => (globalThis as { Capacitor?: { getPlatform(): Platform } }).Capacitor?.getPlatform() ?? 'web'

export const isNative = () => platform() !== 'web'
