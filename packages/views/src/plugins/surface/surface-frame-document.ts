import { toBase64 } from '@quorvel/core/lib/base64.ts'
import { escapeHtmlAttribute } from '@quorvel/ui/lib/title-link.ts'
import { frameScript } from '../../rich-content/blocks/frame-script.ts'
import {
  BRIDGE_CONNECT_MESSAGE,
  BRIDGE_PROTOCOL_VERSION,
  SURFACE_ERROR_MESSAGE,
  SURFACE_NAVIGATED_MESSAGE,
  SURFACE_NAVIGATION_BLOCKED_MESSAGE,
} from './surface-protocol.ts'

interface SurfaceLaunch {
  url: string
  bridgeToken: string
}

const names = {
  connect: BRIDGE_CONNECT_MESSAGE,
  version: BRIDGE_PROTOCOL_VERSION,
  error: SURFACE_ERROR_MESSAGE,
  navigated: SURFACE_NAVIGATED_MESSAGE,
  blocked: SURFACE_NAVIGATION_BLOCKED_MESSAGE,
}

/** A frame is transparent only while its colour scheme is that of the page around it. */
const STYLE =
  ':root{color-scheme:light dark}:root,html,body,iframe,#quorvel-plugin-root{width:100%;height:100%;margin:0;padding:0;border:0}body{overflow:hidden;background:transparent}'

/**
 * The document around a plugin's own. Its policy only allows a frame from the plugin's content server, and it passes the plugin's single
 * message port on to the page.
 */
export function buildSurfaceFrameDocument({ url, bridgeToken }: SurfaceLaunch): string {
  const { protocol, origin, href } = new URL(url)
  if (!['https:', 'http:'].includes(protocol) || bridgeToken === '') throw new Error('invalid plugin surface launch')
  const policy = [
    "default-src 'none'",
    "script-src 'unsafe-inline'",
    "style-src 'unsafe-inline'",
    `frame-src ${origin}`,
    "connect-src 'none'",
    "img-src 'none'",
    "font-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ')
  const configuration = toBase64(new TextEncoder().encode(JSON.stringify({ url: href, bridgeToken })))
  return [
    '<!doctype html><html><head>',
    `<meta http-equiv="Content-Security-Policy" content="${escapeHtmlAttribute(policy)}">`,
    '<meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">',
    `<style>${STYLE}</style></head><body><div id="quorvel-plugin-root"></div>`,
    frameScript(runSurfaceFrame, configuration, names),
    '</body></html>',
  ].join('')
}

/** Serialised into the frame's script, so it can only use its arguments and globals. */
function runSurfaceFrame(encoded: string, message: typeof names): void {
  const bytes = Uint8Array.from(atob(encoded), (character) => character.charCodeAt(0))
  const launch = JSON.parse(new TextDecoder().decode(bytes)) as { url: string; bridgeToken: string }
  const inner = document.createElement('iframe')
  inner.title = 'Plugin content'
  inner.setAttribute('sandbox', 'allow-scripts')
  let state: 'launching' | 'connected' | 'terminal' = 'launching'
  let loads = 0
  const stop = (type: string) => {
    if (state === 'terminal') return
    state = 'terminal'
    parent.postMessage({ type }, '*')
  }

  document.addEventListener('securitypolicyviolation', ({ effectiveDirective }) => {
    if (effectiveDirective === 'frame-src' || effectiveDirective === 'child-src') stop(message.blocked)
  })
  inner.addEventListener('load', () => {
    loads += 1
    if (loads > 1) stop(message.navigated)
  })
  addEventListener('message', ({ source, data, ports }: MessageEvent<unknown>) => {
    if (!inner.contentWindow || source !== inner.contentWindow || typeof data !== 'object' || data === null) return
    const { type, version, challenge } = data as Record<string, unknown>
    if (type === message.error || type === message.navigated) {
      stop(type)
      return
    }
    const [port] = ports
    const isValid = type === message.connect && version === message.version && challenge === launch.bridgeToken
    if (!isValid || state !== 'launching' || !port) return
    state = 'connected'
    parent.postMessage({ type, version, challenge }, '*', [port])
    launch.bridgeToken = ''
  })

  inner.src = launch.url
  launch.url = ''
  document.querySelector('#quorvel-plugin-root')?.append(inner)
}
