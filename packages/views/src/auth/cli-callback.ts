import { withQuery } from './oauth-addresses.ts'

/** The local URL at which a command-line tool waits for its access token. */
export interface CliCallback {
  url: string
  state: string
}

/** Whether a URL belongs to this machine. The token may only be sent to a local program. */
export function isOnThisMachine(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname, username, password } = new URL(address)
  const isLoopback = hostname === 'localhost' || hostname === '[::1]' || /^127(\.\d+){3}$/.test(hostname)
  return protocol === 'http:' && isLoopback && !username && !password
}

export const cliCallbackAddress = ({ url, state }: CliCallback, token: string): string =>
  withQuery(url, { token, state })
