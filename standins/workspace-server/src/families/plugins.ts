import { createHash, randomBytes } from 'node:crypto'
import type { PluginInstallation } from '@quorvel/core/api/endpoints/plugins.ts'
import type { OpenCall, WorkspaceCall } from '../engine/call.ts'
import { list, readFields, record, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers, open } from '../engine/routes.ts'
import { change, insert, remove } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { readZip, UnreadableArchive } from '../engine/zip.ts'
import { findIssue } from '../issues/issue.ts'
import { showIssue } from '../issues/show.ts'

/** What the `plugin.json` of a package says. */
interface Manifest {
  key: string
  name: string
  version: string
  description?: string
  author?: { name: string }
  scopes?: string[]
  config_schema?: { key: string; type?: string }[]
  contributes?: {
    /** Each with the file that it shows. */
    surfaces?: { key: string; type: string; name: string; file: string }[]
    hooks?: { key: string; name: string; triggers: string[] }[]
    resources?: { key: string; type: string }[]
  }
}

/** One published version. It never changes, so that what people agreed to is what runs. */
interface Version extends Stored {
  workspace_id: string
  manifest: Manifest
  digest: string
  /** By path, in Base64. */
  files: Record<string, string>
}
const versions = records<Version>('plugin_version', 'version')

interface Installation extends Stored {
  workspace_id: string
  version_id: string
  enabled: boolean
  granted_scopes: string[]
  config: Record<string, unknown>
  secrets: Record<string, unknown>
  token_hash?: string
}
const installations = records<Installation>('plugin_installation', 'plugin')

const news = () => [{ type: 'plugin:changed', payload: {} }]
const hash = (of: string | Buffer) => createHash('sha256').update(of).digest('hex')

const versionsIn = ({ store, workspace }: WorkspaceCall) =>
  versions.list(store, { workspaceId: workspace.id }).toReversed()
const installed = ({ store, workspace }: WorkspaceCall) => installations.list(store, { workspaceId: workspace.id })
const versionOf = ({ store }: Pick<WorkspaceCall, 'store'>, id: string) => versions.find(store, id) ?? gone('version')

function found(call: WorkspaceCall, id = call.params['installationId']): Installation {
  return installed(call).find((installation) => installation.id === id) ?? gone('plugin')
}

function show(call: Pick<WorkspaceCall, 'store'>, held: Installation): PluginInstallation {
  const { manifest } = versionOf(call, held.version_id)
  const { surfaces = [], hooks = [], resources = [] } = manifest.contributes ?? {}
  return {
    id: held.id,
    plugin_key: manifest.key,
    name: manifest.name,
    ...(manifest.description && { description: manifest.description }),
    version: manifest.version,
    package_version_id: held.version_id,
    enabled: held.enabled,
    granted_scopes: held.granted_scopes,
    config: held.config,
    config_schema: manifest.config_schema ?? [],
    configured_secrets: Object.keys(held.secrets),
    surfaces: surfaces.map((surface) => without(surface, 'file')),
    hooks,
    resources,
  }
}

const showPackage = (call: WorkspaceCall, key: string) => {
  const all = versionsIn(call).filter(({ manifest }) => manifest.key === key)
  const running = new Set(installed(call).map(({ version_id }) => version_id))
  return {
    id: key,
    plugin_key: key,
    name: all[0]?.manifest.name ?? key,
    versions: all.map(({ id, manifest, created_at, digest }) => ({
      id,
      version: manifest.version,
      installed: running.has(id),
      published_at: created_at,
      digest,
    })),
  }
}

async function publish(call: WorkspaceCall) {
  const form = await call.request?.formData().catch(() => undefined)
  const bundle = form?.get('bundle')
  if (!(bundle instanceof File)) return refuse(400, 'The upload has no package.', { code: 'invalid_upload' })
  const bytes = Buffer.from(await bundle.arrayBuffer())
  let files: Map<string, Buffer>
  let input: Record<string, unknown>
  try {
    files = readZip(bytes)
    input = JSON.parse(files.get('plugin.json')?.toString('utf8') ?? '') as Record<string, unknown>
  } catch (error) {
    return refuse(422, error instanceof UnreadableArchive ? error.message : 'The package has no readable plugin.json.')
  }
  const manifest = {
    ...input,
    ...readFields({ key: text(1, 80), name: text(1, 80), version: text(1, 40) }, input, true),
  } as unknown as Manifest
  if (versionsIn(call).some((one) => one.manifest.key === manifest.key && one.manifest.version === manifest.version))
    refuse(409, `Version ${manifest.version} has been published already.`, { code: 'version_taken' })
  const kept = Object.fromEntries([...files].map(([path, file]) => [path, file.toString('base64')]))
  const place = { workspace_id: call.workspace.id, manifest, digest: hash(bytes), files: kept }
  insert<Version>(call, versions, place, news)
  return showPackage(call, manifest.key)
}

const chosen = (call: WorkspaceCall): Version => {
  const { version_id } = readFields({ version_id: text(1) }, call.body, true)
  return versionsIn(call).find(({ id }) => id === version_id) ?? gone('version')
}
const runningNow = (call: WorkspaceCall, key: string) =>
  installed(call).find(({ version_id }) => versionOf(call, version_id).manifest.key === key)

function install(call: WorkspaceCall) {
  const { id, manifest } = chosen(call)
  const { granted_scopes } = readFields({ granted_scopes: list(text(1)) }, call.body, true) as {
    granted_scopes: string[]
  }
  if ((manifest.scopes ?? []).some((scope) => !granted_scopes.includes(scope)))
    refuse(422, 'The plugin needs every scope that it names.', { code: 'scopes_missing' })
  const held = runningNow(call, manifest.key)
  const grant = { version_id: id, granted_scopes: manifest.scopes ?? [] }
  if (held) return show(call, change(call, installations, held.id, { fields: () => grant, announce: news }))
  const fresh = { workspace_id: call.workspace.id, enabled: true, config: {}, secrets: {} }
  return show(call, insert<Installation>(call, installations, { ...fresh, ...grant }, news))
}

function configure(call: WorkspaceCall) {
  const { values } = readFields({ values: record }, call.body, true) as { values: Record<string, unknown> }
  const held = found(call)
  const secret = new Set(
    (versionOf(call, held.version_id).manifest.config_schema ?? []).flatMap(({ key, type }) =>
      type === 'secret' ? key : [],
    ),
  )
  const part = (wanted: boolean) =>
    Object.fromEntries(Object.entries(values).filter(([key]) => secret.has(key) === wanted))
  return show(
    call,
    change(call, installations, held.id, {
      fields: ({ secrets }) => ({ config: part(false), secrets: { ...secrets, ...part(true) } }),
      announce: news,
    }),
  )
}

/** Each mounted surface has a ticket of its own, under which its files lie for as long as a person looks at them. */
const launches = new Map<string, { version: string; until: number }>()
const launchLifetime = 60 * 60 * 1000

function launch(call: WorkspaceCall) {
  const held = found(call)
  const { manifest, id } = versionOf(call, held.version_id)
  const surface = manifest.contributes?.surfaces?.find(({ key }) => key === call.params['surfaceKey'])
  if (!surface || !held.enabled) return gone('surface')
  for (const [ticket, { until }] of launches) if (until < Date.now()) launches.delete(ticket)
  const ticket = randomBytes(18).toString('base64url')
  const bridge_token = randomBytes(18).toString('base64url')
  launches.set(ticket, { version: id, until: Date.now() + launchLifetime })
  return { url: `${call.store.baseUrl}/plugin-content/${ticket}/${surface.file}#${bridge_token}`, bridge_token }
}

const types: Record<string, string> = {
  html: 'text/html',
  js: 'text/javascript',
  css: 'text/css',
  svg: 'image/svg+xml',
  png: 'image/png',
}

/** What a plugin wrote runs without an origin, wherever somebody opens it. */
function content({ store, params, request }: OpenCall) {
  const held = launches.get(params['ticket'] ?? '')
  const path = decodeURIComponent(new URL(request?.url ?? 'http://localhost').pathname.split('/').slice(3).join('/'))
  const files = held && held.until > Date.now() ? versions.find(store, held.version)?.files : undefined
  const file = files && Object.hasOwn(files, path) ? files[path] : undefined
  if (file === undefined) return gone('file')
  return new Response(Buffer.from(file, 'base64'), {
    headers: {
      'Content-Type': types[path.split('.').at(-1) ?? ''] ?? 'application/octet-stream',
      'Content-Security-Policy': 'sandbox allow-scripts',
      'X-Content-Type-Options': 'nosniff',
    },
  })
}

const caller = (call: WorkspaceCall) => {
  const held = found(call, call.request?.headers.get('x-quorvel-plugin-installation') ?? '')
  return held.enabled ? held : refuse(403, 'This plugin is switched off.', { code: 'plugin_disabled' })
}

const place = '/api/workspaces/:workspaceId/plugins'
const setEnabled = (enabled: boolean) => (call: WorkspaceCall) =>
  show(call, change(call, installations, found(call).id, { fields: () => ({ enabled }), announce: news }))

export const pluginRoutes = [
  forMembers(`GET ${place}`, (call) => ({ plugins: installed(call).map((held) => show(call, held)) })),
  forAdmins(`POST ${place}/preview`, (call) => {
    const { id, manifest } = chosen(call)
    const held = runningNow(call, manifest.key)
    const scopes = manifest.scopes ?? []
    return {
      version_id: id,
      version: manifest.version,
      manifest,
      scopes,
      added_scopes: scopes.filter((scope) => !held?.granted_scopes.includes(scope)),
      installed: held !== undefined,
      installed_version: held ? versionOf(call, held.version_id).manifest.version : null,
    }
  }),
  forAdmins(`POST ${place}`, install),
  forAdmins(
    `DELETE ${place}/:installationId`,
    (call) => void remove(call, installations, found(call).id, { announce: news }),
  ),
  forAdmins(`PUT ${place}/:installationId/config`, configure),
  forAdmins(`POST ${place}/:installationId/enable`, setEnabled(true)),
  forAdmins(`POST ${place}/:installationId/disable`, setEnabled(false)),
  forAdmins(`POST ${place}/:installationId/token`, (call) => {
    const token = randomBytes(24).toString('base64url')
    change(call, installations, found(call).id, { fields: () => ({ token_hash: hash(token) }) })
    return { token, signing_secret: randomBytes(24).toString('base64url') }
  }),
  forMembers(`GET ${place}/:installationId/surfaces/:surfaceKey/launch`, launch),
  open('GET /plugin-content/:ticket/*', content),
  forMembers(`GET ${place}/:installationId/invocations`, (call) => found(call) && []),
  // A plugin's tools and hooks live on servers of its maker, which this one does not call.
  forMembers(`GET ${place}/:installationId/mcp/:hookKey/tools`, (call) => found(call) && { tools: [] }),
  forAdmins(`PUT ${place}/:installationId/mcp/:hookKey/tools`, (call) => show(call, found(call))),
  forMembers('POST /api/plugin-bridge/v1/hooks/:hookKey', (call) => {
    caller(call)
    const error = 'This server does not call the servers of plugins.'
    return {
      status: 'refused',
      hook_key: call.params['hookKey'],
      trigger: call.body['trigger'],
      latency_ms: 0,
      attempts: 0,
      error,
    }
  }),
  forMembers('GET /api/plugin-bridge/v1/context', (call) => {
    const { config, granted_scopes } = caller(call)
    const issue = call.query.get('issue_id')
    return {
      workspace: { id: call.workspace.id, name: call.workspace.name, slug: call.workspace.slug },
      user: { id: call.userId, name: call.user.name },
      config,
      scopes: granted_scopes,
      ...(issue && { issue: showIssue(call, findIssue(call, issue)) }),
    }
  }),

  forMembers(`GET ${place}/packages`, (call) => ({
    packages: [...new Set(versionsIn(call).map(({ manifest }) => manifest.key))].map((key) => showPackage(call, key)),
  })),
  forAdmins(`POST ${place}/packages`, publish),
  forAdmins(`POST ${place}/packages/local`, () =>
    refuse(422, 'This server has no folder of plugins. Upload the package instead.', { code: 'no_plugin_folder' }),
  ),
  forAdmins(`DELETE ${place}/packages/:packageId`, (call) =>
    call.store.commit(() => {
      const key = call.params['packageId'] ?? ''
      if (runningNow(call, key)) refuse(409, 'Uninstall the plugin first.', { code: 'plugin_installed' })
      for (const version of versionsIn(call))
        if (version.manifest.key === key) remove(call, versions, version.id, { announce: news })
    }),
  ),
]
