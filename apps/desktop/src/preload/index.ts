import { contextBridge } from 'electron'
import { daemonAPI } from './daemon-api.ts'
import { desktopAPI } from './desktop-api.ts'
import { updater } from './updater-api.ts'

// The page shares no object with this script and gets no way to electron itself: only these operations.
contextBridge.exposeInMainWorld('desktopAPI', desktopAPI)
contextBridge.exposeInMainWorld('daemonAPI', daemonAPI)
contextBridge.exposeInMainWorld('updater', updater)
