import { createHash, randomBytes } from 'node:crypto'
import type { WorkspaceCall } from '../engine/call.ts'
import { list, readFields, record, text } from '../engine/fields.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers } from '../engine/routes.ts'
import { change, insert, remove } from '../engine/write.ts'
import { readZip, UnreadableArchive } from '../engine/zip.ts'
import { pluginActionRoutes } from '../plugins/action-api.ts'
import { pluginContentRoutes } from '../plugins/content.ts'
import { pluginHookRoutes } from '../plugins/hooks.ts'
import {
  foundPlugin as found,
  installations,
  installed,
  type Installation,
  type Manifest,
  news,
  showHooks,
  showPlugin as show,
  type Version,
  versionOf,
  versions,
} from '../plugins/installations.ts'
import { readSchedule, UnreadableSchedule } from '../schedules/cron.ts'

const hash = (of: string | Buffer) => createHash('sha256').update(of).digest('hex')

const versionsIn = ({ store, workspace }: WorkspaceCall) =>
  versions.list(store, { workspaceId: workspace.id }).toReversed()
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

function checkSchedules({ contributes }: Manifest): void {
  try {
    for (const { schedule } of contributes?.hooks ?? []) {
      if (!schedule) continue
      // Anybody can write a package, so fields that the type requires can be missing.
      const { cron, timezone }: { cron?: string; timezone?: string } = schedule
      readSchedule(cron ?? '', timezone)
    }
  } catch (error) {
    if (error instanceof UnreadableSchedule) refuse(422, 'The package has a schedule that cannot be read.')
    throw error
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
  checkSchedules(manifest)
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
  const fields = versionOf(call, held.version_id).manifest.config_schema ?? []
  const isEmpty = (value: unknown) => value === undefined || value === ''
  const missing = fields.find(({ key, required }) => required && isEmpty(values[key]) && isEmpty(held.secrets[key]))
  if (missing) refuse(422, `${missing.label ?? missing.key} is required.`, { code: 'config_incomplete' })
  const secret = new Set(fields.flatMap(({ key, type }) => (type === 'secret' ? key : [])))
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

const place = '/api/workspaces/:workspaceId/plugins'
const setEnabled = (enabled: boolean) => (call: WorkspaceCall) =>
  show(call, change(call, installations, found(call).id, { fields: () => ({ enabled }), announce: news }))

export const pluginRoutes = [
  ...pluginContentRoutes,
  ...pluginHookRoutes,
  ...pluginActionRoutes,
  forMembers(`GET ${place}`, (call) => ({ plugins: installed(call).map((held) => show(call, held)) })),
  forAdmins(`POST ${place}/preview`, (call) => {
    const { id, manifest } = chosen(call)
    const held = runningNow(call, manifest.key)
    const scopes = manifest.scopes ?? []
    return {
      version_id: id,
      version: manifest.version,
      manifest: { ...manifest, contributes: { ...manifest.contributes, hooks: showHooks(call, manifest) } },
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
