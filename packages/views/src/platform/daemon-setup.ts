import { normalizeCommandURL } from '@quorvel/core/config/command-url.ts'
import type { ConfigState } from '@quorvel/core/config/config-store.ts'

/** Server addresses for daemons that are set up manually. */
export interface DaemonSetupConfig {
  status: ConfigState['daemonConfigStatus']
  target: ConfigState['daemonSetupTarget']
  serverUrl: string
  appUrl: string
}

export type DaemonCommands =
  | { status: 'loading' | 'error' | 'incomplete' | 'unknown' }
  | { status: 'ready'; setupCmd: string; tokenCmd: string }

/** The hosted service. Whoever builds a release sets its host. */
const hostedService = `https://${import.meta.env['VITE_HOSTED_SERVER'] || 'quorvel.example'}/quorvel`

/** The last word of the third line is a placeholder for the person's token. */
const tokenCommands = (serverUrl: string, appUrl: string) =>
  [
    `quorvel config set server_url ${serverUrl}`,
    `quorvel config set app_url ${appUrl}`,
    'quorvel login --token <YOUR_TOKEN>',
    'quorvel daemon start',
  ].join('\n')

/** The commands that connect a machine. People paste them into a shell, so only validated addresses are inserted. */
export function daemonCommands({ status, target, ...addresses }: DaemonSetupConfig): DaemonCommands {
  if (status !== 'ready') return { status }
  if (target === 'cloud') {
    return { status, setupCmd: 'quorvel setup', tokenCmd: tokenCommands(hostedService, hostedService) }
  }
  if (target !== 'self_host') return { status: 'unknown' }
  const serverUrl = normalizeCommandURL(addresses.serverUrl)
  const appUrl = normalizeCommandURL(addresses.appUrl)
  if (!serverUrl || !appUrl) return { status: 'incomplete' }
  return {
    status,
    setupCmd: `quorvel setup self-host --server-url ${serverUrl} --app-url ${appUrl}`,
    tokenCmd: tokenCommands(serverUrl, appUrl),
  }
}
