import type { Plugin } from 'vite'

export const backend = (): Plugin => ({ name: 'backend' })
