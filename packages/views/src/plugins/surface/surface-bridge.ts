import { api } from '@quorvel/core/api/client.ts'
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import {
  BRIDGE_CONNECT_MESSAGE,
  BRIDGE_PROTOCOL_VERSION,
  isAllowedPath,
  isBridgeRequest,
  type BridgeRequest,
} from './surface-protocol.ts'

const MAX_RESIZE_PX = 2000

interface SurfaceBridgeOptions {
  installationId: string
  /** The launched document must present this token to connect. */
  bridgeToken: string
  /** The issue that the surface belongs to, if any. */
  issueId?: string | undefined
  onResize?: (height: number) => void
}

export type SurfaceTheme = Record<string, string>

export interface SurfaceBridge {
  /** Waits for the frame's document to connect, then sends it the theme. */
  connect: (frame: HTMLIFrameElement, theme: SurfaceTheme | (() => SurfaceTheme)) => void
  pushTheme: (theme: SurfaceTheme) => void
  /** Final: a new launch needs a new bridge. */
  close: () => void
}

/** Creates the application's end of the message port to a plugin's document. */
export function createSurfaceBridge(options: SurfaceBridgeOptions): SurfaceBridge {
  const stops = new AbortController()
  let port: MessagePort | undefined
  const pushTheme = (theme: SurfaceTheme) => port?.postMessage({ kind: 'theme', theme })

  const receive = ({ data }: MessageEvent<unknown>) => {
    if (!isBridgeRequest(data)) return
    if (data.kind === 'ui.resize') options.onResize?.(clamp(data.height, 0, MAX_RESIZE_PX))
    else void perform(data, options).then((answer) => port?.postMessage(answer))
  }

  return {
    connect(frame, theme) {
      if (stops.signal.aborted) return
      const take = (event: MessageEvent<unknown>) => {
        // Plugins can post to this window directly, and every frame has the origin "null". Only `source` identifies the
        // sender.
        if (port || !event.source || event.source !== frame.contentWindow) return
        const { data, ports } = event
        if (!isRecord(data)) return
        const isValid =
          data['type'] === BRIDGE_CONNECT_MESSAGE &&
          data['version'] === BRIDGE_PROTOCOL_VERSION &&
          data['challenge'] === options.bridgeToken
        if (!isValid || !ports[0]) return
        removeEventListener('message', take)
        port = ports[0]
        port.addEventListener('message', receive)
        port.start()
        pushTheme(typeof theme === 'function' ? theme() : theme)
      }
      addEventListener('message', take, { signal: stops.signal })
    },
    pushTheme,
    close() {
      stops.abort()
      port?.close()
      port = undefined
    },
  }
}

async function perform(
  { id, method, path, body }: BridgeRequest & { kind: 'action' },
  { installationId, issueId }: SurfaceBridgeOptions,
) {
  if (!isAllowedPath(path)) return { id, ok: false, status: 400, error: `unsupported path ${path}` }
  try {
    const request = { method, path, ...(body !== undefined && { body }), ...(issueId && { issueId }) }
    return { id, ok: true, status: 200, data: await api.callPluginAction(installationId, request) }
  } catch (error) {
    const status = isRecord(error) && typeof error['status'] === 'number' ? error['status'] : 500
    return { id, ok: false, status, error: error instanceof Error ? error.message : 'plugin action failed' }
  }
}
