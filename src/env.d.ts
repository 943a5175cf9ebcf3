/// <reference types="vite/client" />

/** The version of the app, set by the build. */
declare const __APP_VERSION__: string

declare module '@vant/touch-emulator'
