import { contextBridge } from 'electron'
import { daemonAPI } from './daemon-api.ts'
import { desktopAPI } from './desktop-api.ts'
import { updater } from './updater-api.ts'

// The page can't access this script's objects or Electron itself, only these functions.
contextBridge.exposeInMainWorld('desktopAPI', desktopAPI)
contextBridge.exposeInMainWorld('daemonAPI', daemonAPI)
contextBridge.exposeInMainWorld('updater', updater)
