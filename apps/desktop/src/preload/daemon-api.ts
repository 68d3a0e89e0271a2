import type { DaemonAPI } from '../shared/channels.ts'
import { ask, subscribe, tell } from './messages.ts'

export const daemonAPI: DaemonAPI = {
  start: () => ask('daemon:start'),
  stop: () => ask('daemon:stop'),
  restart: () => ask('daemon:restart'),
  getStatus: () => ask('daemon:get-status'),
  onStatusChange: (callback) => subscribe('daemon:status', callback),
  probeRuntimes: () => ask('daemon:probe-runtimes'),
  getHostName: () => ask('daemon:get-host-name'),
  focusEnvironment: (key) => ask('daemon:focus-environment', key),
  setTargetApiUrl(url) {
    tell('app:server', url) // the page uses the same server, so cross-origin access to it must be allowed
    return ask('daemon:set-target-api-url', url)
  },
  syncToken: (token, userId) => ask('daemon:sync-token', { token, userId }),
  clearToken: () => ask('daemon:clear-token'),
  reauthenticate: (token, userId) => ask('daemon:reauthenticate', { token, userId }),
  isCliInstalled: () => ask('daemon:is-cli-installed'),
  getPrefs: () => ask('daemon:get-prefs'),
  setPrefs: (prefs) => ask('daemon:set-prefs', prefs),
  autoStart: () => ask('daemon:auto-start'),
  retryInstall: () => ask('daemon:retry-install'),
  startLogStream: () => tell('daemon:start-log-stream'),
  stopLogStream: () => tell('daemon:stop-log-stream'),
  onLogLine: (callback) => subscribe('daemon:log-line', callback),
  openLogFile: () => ask('daemon:open-log-file'),
}
