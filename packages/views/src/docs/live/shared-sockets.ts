import { HocuspocusProviderWebsocket } from '@hocuspocus/provider'

export const SOCKET_IDLE_MS = 60_000

interface SharedSocket {
  socket: HocuspocusProviderWebsocket
  users: number
  idle: ReturnType<typeof setTimeout> | undefined
}
const sockets = new Map<string, SharedSocket>()

/** Returns the connection to a server, which all its live texts share. Call `releaseSocket` once for each call. */
export function acquireSocket(collabUrl: string): HocuspocusProviderWebsocket {
  const shared: SharedSocket = sockets.get(collabUrl) ?? {
    socket: new HocuspocusProviderWebsocket({ url: collabUrl }),
    users: 0,
    idle: undefined,
  }
  sockets.set(collabUrl, shared)
  clearTimeout(shared.idle)
  shared.idle = undefined
  shared.users += 1
  return shared.socket
}

export function releaseSocket(collabUrl: string): void {
  const shared = sockets.get(collabUrl)
  if (!shared) return
  shared.users = Math.max(0, shared.users - 1)
  if (shared.users > 0 || shared.idle !== undefined) return
  shared.idle = setTimeout(() => {
    if (sockets.get(collabUrl) !== shared || shared.users > 0) return
    sockets.delete(collabUrl)
    shared.socket.destroy()
  }, SOCKET_IDLE_MS)
}

/** Connects early, for a session that is about to start. */
export function warmSocket(collabUrl: string): void {
  acquireSocket(collabUrl)
  releaseSocket(collabUrl)
}
