/*
 * Registers fixed replies for the page's daemon channels, as if the command-line tool were not
 * installed. Operations report failure with a text, the other requests do nothing, and only the
 * host name is a real value.
 */
import { hostname } from 'node:os'
import { answer, hear } from '../page-door.ts'

// placeholder: the local daemon and its command-line tool
export function setupDaemonManager(): void {
  const unavailable = { success: false, error: 'The local daemon is not available yet.' }
  const prefs = { autoStart: false, autoStop: false }
  for (const operation of ['daemon:start', 'daemon:stop', 'daemon:restart', 'daemon:open-log-file'] as const)
    answer(operation, () => unavailable)
  for (const request of [
    'daemon:set-target-api-url',
    'daemon:sync-token',
    'daemon:clear-token',
    'daemon:reauthenticate',
    'daemon:auto-start',
    'daemon:retry-install',
  ] as const)
    answer(request, () => {})
  answer('daemon:get-status', () => ({ state: 'cli_not_found' }))
  answer('daemon:probe-runtimes', () => ({ probeResult: 'error' }))
  answer('daemon:get-host-name', hostname)
  answer('daemon:focus-environment', () => ({ ok: false, reason: 'unavailable' }))
  answer('daemon:is-cli-installed', () => false)
  answer('daemon:get-prefs', () => prefs)
  // Both channels return the same object, and the sent value is ignored, so the page reads both
  // settings back as false.
  answer('daemon:set-prefs', () => prefs)
  hear('daemon:start-log', () => {})
  hear('daemon:stop-log', () => {})
}
