import type { UpdaterAPI } from '../shared/channels.ts'
import { ask, subscribe } from './messages.ts'

export const updater: UpdaterAPI = {
  getDownloadState: () => ask('updater:get-download-state'),
  onDownloadState: (callback) => subscribe('updater:download-state', callback),
  onUpdateAvailable: (callback) => subscribe('updater:update-available', callback),
  onUpdateDownloaded: (callback) => subscribe('updater:update-downloaded', callback),
  onDownloadProgress: (callback) => subscribe('updater:download-progress', callback),
  downloadUpdate: () => ask('updater:download'),
  installUpdate: () => ask('updater:install'),
  getPreferences: () => ask('updater:get-preferences'),
  setAutomaticUpdates: (enabled) => ask('updater:set-automatic-updates', enabled),
  checkForUpdates: () => ask('updater:check'),
}
