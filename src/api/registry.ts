import { createApi } from './client'
import { groups } from './groups'
import { serve } from './sending/serve'
import { upload } from './sending/upload'

/** Every request that the app makes, by group and function. */
export const api = { ...createApi(groups, serve), upload: { upload } }
