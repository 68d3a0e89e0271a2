import type { PluginConfigField, PluginInstallation } from '@quorvel/core/api/endpoints/plugins.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { without } from '../engine/without.ts'
import { nextRuns, readSchedule } from '../schedules/cron.ts'

export interface ManifestHook {
  key: string
  name: string
  triggers: string[]
  transport?: string
  schedule?: { cron: string; timezone: string }
  /** Never requested. A word such as "practice:fail" in it determines the result of a call. */
  url?: string
  /** The tools that the plugin's tool server offers to agents. */
  tools?: { name: string; description: string }[]
}

/** The contents of a plugin's `plugin.json`. */
export interface Manifest {
  key: string
  name: string
  version: string
  description?: string
  author?: { name: string }
  scopes?: string[]
  config_schema?: (Pick<PluginConfigField, 'key'> & Partial<PluginConfigField>)[]
  contributes?: {
    /** The plugin's pages, each with its file. */
    surfaces?: { key: string; type: string; name: string; file: string }[]
    hooks?: ManifestHook[]
    resources?: { key: string; type: string }[]
  }
}

/** A published version. It never changes, so that users run exactly what they have approved. */
export interface Version extends Stored {
  workspace_id: string
  manifest: Manifest
  digest: string
  /** Base64 contents by path. */
  files: Record<string, string>
}
export const versions = records<Version>('plugin_version', 'version')

export interface Installation extends Stored {
  workspace_id: string
  version_id: string
  enabled: boolean
  granted_scopes: string[]
  config: Record<string, unknown>
  secrets: Record<string, unknown>
  token_hash?: string
  /** The approved description of each tool, by hook. */
  approved_tools?: Record<string, Record<string, string>>
}
export const installations = records<Installation>('plugin_installation', 'plugin')

type At = Pick<WorkspaceCall, 'store'>

export const news = () => [{ type: 'plugin:changed', payload: {} }]

export const installed = ({ store, workspace }: WorkspaceCall) =>
  installations.list(store, { workspaceId: workspace.id })
export const versionOf = ({ store }: At, id: string) => versions.find(store, id) ?? gone('version')
export const hooksOf = (call: At, { version_id }: Installation): ManifestHook[] =>
  versionOf(call, version_id).manifest.contributes?.hooks ?? []

export function foundPlugin(call: WorkspaceCall, id = call.params['installationId']): Installation {
  return installed(call).find((installation) => installation.id === id) ?? gone('plugin')
}

/** Returns the plugin on whose behalf its page or hook sends this request. */
export function callingPlugin(call: WorkspaceCall): Installation {
  const held = foundPlugin(call, call.request?.headers.get('x-quorvel-plugin-installation') ?? '')
  return held.enabled ? held : refuse(403, 'This plugin is switched off.', { code: 'plugin_disabled' })
}

const shownHook = (now: string, { schedule, ...hook }: ManifestHook) => ({
  ...without(without(hook, 'url'), 'tools'),
  ...(schedule && {
    schedule: { ...schedule, next_run_at: nextRuns(readSchedule(schedule.cron, schedule.timezone), now)[0] ?? null },
  }),
})

export const showHooks = (call: At, { contributes }: Manifest) =>
  (contributes?.hooks ?? []).map((hook) => shownHook(call.store.now(), hook))

export function showPlugin(call: At, held: Installation): PluginInstallation {
  const { manifest } = versionOf(call, held.version_id)
  const { surfaces = [], resources = [] } = manifest.contributes ?? {}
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
    config_schema: (manifest.config_schema ?? []) as PluginConfigField[],
    configured_secrets: Object.keys(held.secrets),
    surfaces: surfaces.map((surface) => without(surface, 'file')),
    hooks: showHooks(call, manifest),
    resources,
  }
}
