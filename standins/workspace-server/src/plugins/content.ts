import { randomBytes } from 'node:crypto'
import type { OpenCall, WorkspaceCall } from '../engine/call.ts'
import { gone } from '../engine/refusal.ts'
import { forMembers, open } from '../engine/routes.ts'
import { foundPlugin, versionOf, versions } from './installations.ts'

/** Each time a plugin page is opened it gets a ticket. Its files are available under this ticket while the page is open. */
const launches = new Map<string, { version: string; until: number; hosts: string[] }>()
const launchLifetime = 60 * 60 * 1000

function launch(call: WorkspaceCall) {
  const held = foundPlugin(call)
  const { manifest, id } = versionOf(call, held.version_id)
  const surface = manifest.contributes?.surfaces?.find(({ key }) => key === call.params['surfaceKey'])
  if (!surface || !held.enabled) return gone('surface')
  for (const [ticket, { until }] of launches) if (until < Date.now()) launches.delete(ticket)
  const ticket = randomBytes(18).toString('base64url')
  const bridge_token = randomBytes(18).toString('base64url')
  const hosts = held.granted_scopes.flatMap((scope) => /^net:([\w.*:-]+)$/.exec(scope)?.[1] ?? [])
  launches.set(ticket, { version: id, until: Date.now() + launchLifetime, hosts })
  return { url: `${call.store.baseUrl}/plugin-content/${ticket}/${surface.file}#${bridge_token}`, bridge_token }
}

const types: Record<string, string> = {
  html: 'text/html; charset=utf-8',
  js: 'text/javascript',
  css: 'text/css',
  svg: 'image/svg+xml',
  png: 'image/png',
}

/** The application's CSP doesn't apply to a plugin's document, so this one limits it to the hosts that the user has approved. */
function policyFor(baseUrl: string, hosts: string[]): string {
  const own = `${baseUrl}/plugin-content/`
  const granted = hosts.map((host) => `https://${host}`).join(' ')
  return [
    'sandbox allow-scripts',
    "default-src 'none'",
    `script-src 'unsafe-inline' ${own}`,
    `style-src 'unsafe-inline' ${own}`,
    `img-src data: ${own} ${granted}`,
    `font-src data: ${own}`,
    `connect-src ${granted || "'none'"}`,
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ')
}

/** Serves a plugin's file. The sandbox gives the document an opaque origin, even if it is opened directly. */
function content({ store, params, request }: OpenCall) {
  const held = launches.get(params['ticket'] ?? '')
  if (!held || held.until < Date.now()) return gone('file')
  const path = decodeURIComponent(new URL(request?.url ?? 'http://localhost').pathname.split('/').slice(3).join('/'))
  const files = versions.find(store, held.version)?.files
  const file = files && Object.hasOwn(files, path) ? files[path] : undefined
  if (file === undefined) return gone('file')
  return new Response(Buffer.from(file, 'base64'), {
    headers: {
      'Content-Type': types[path.split('.').at(-1) ?? ''] ?? 'application/octet-stream',
      'Content-Security-Policy': policyFor(store.baseUrl, held.hosts),
      'X-Content-Type-Options': 'nosniff',
    },
  })
}

export const pluginContentRoutes = [
  forMembers('GET /api/workspaces/:workspaceId/plugins/:installationId/surfaces/:surfaceKey/launch', launch),
  open('GET /plugin-content/:ticket/*', content),
]
