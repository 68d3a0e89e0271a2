/*
 * Hands each WebSocket handshake on an HTTP server to the handler for its path, after checking
 * where it comes from. `serveUpgrades` returns a function that stops this and ends the open
 * connections.
 */
import type { IncomingMessage, Server } from 'node:http'
import { type WebSocket, WebSocketServer } from 'ws'
import { isOwnHost, isOwnPage } from './http.ts'

export interface SocketDoor {
  /** The maximum size of a message in bytes. */
  maxPayload: number
  welcome: (socket: WebSocket, request: IncomingMessage) => void
}

/** Accepts WebSocket connections from this machine's own pages. Each path has its own handler. */
export function serveUpgrades(server: Server, doors: Record<string, SocketDoor>): () => void {
  const paths = new Map(
    Object.entries(doors).map(([path, { maxPayload, welcome }]) => [
      path,
      { welcome, sockets: new WebSocketServer({ noServer: true, maxPayload }) },
    ]),
  )

  function onUpgrade(request: IncomingMessage, stream: Parameters<WebSocketServer['handleUpgrade']>[1], head: Buffer) {
    const { host, origin } = request.headers
    const door = paths.get(new URL(request.url ?? '/', 'http://localhost').pathname)
    // A request without `Origin` passes, because clients other than browsers usually send none.
    // Refused requests get no HTTP response.
    if (!door || !isOwnHost(host) || (origin !== undefined && !isOwnPage(origin))) stream.destroy()
    else door.sockets.handleUpgrade(request, stream, head, door.welcome)
  }
  server.on('upgrade', onUpgrade)

  return () => {
    server.off('upgrade', onUpgrade)
    for (const { sockets } of paths.values()) {
      // `terminate` ends a connection at once, without waiting for the other side to close.
      for (const socket of sockets.clients) socket.terminate()
      sockets.close()
    }
  }
}
