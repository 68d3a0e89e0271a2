import { withQuery } from './oauth-addresses.ts'

/** Where a command-line tool waits for its token. */
export interface CliCallback {
  url: string
  state: string
}

/** A session token must not leave the machine, so only a program on this machine may ask for one. */
export function isOnThisMachine(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname, username, password } = new URL(address)
  const isLoopback = hostname === 'localhost' || hostname === '[::1]' || /^127(\.\d+){3}$/.test(hostname)
  return protocol === 'http:' && isLoopback && !username && !password
}

export const cliCallbackAddress = ({ url, state }: CliCallback, token: string): string =>
  withQuery(url, { token, state })
