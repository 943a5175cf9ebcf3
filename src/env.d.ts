/// <reference types="vite/client" />

/** The installed version where no phone tells one. */
declare const __APP_VERSION__: string
