import { z } from 'zod'
import type { Http } from '../http.ts'
import { path, queryString } from '../path.ts'
import { anyRecord, flag, listOf, maybe, number, record, text, textOrNull, texts } from './fields.ts'
import { bodyOf, callsOf, orElse, orIfMissing, postForm } from './shapes.ts'

/** Something that a plugin does when it is asked to, at a time, or after an event. */
export type PluginHook = z.infer<typeof PluginHookSchema>
const PluginHookSchema = record({
  key: z.string(),
  name: text,
  triggers: texts,
  schedule: maybe(record({ cron: text, timezone: text, next_run_at: textOrNull })),
  transport: maybe(z.string()),
})

/** A document that a plugin draws inside the application. */
export type PluginSurface = z.infer<typeof PluginSurfaceSchema>
const PluginSurfaceSchema = record({
  key: z.string(),
  type: text,
  name: text,
  /** Absent or empty for every platform. */
  platforms: maybe(z.array(z.string())),
})

/** A setting that the plugin asks for. */
export type PluginConfigField = z.infer<typeof PluginConfigFieldSchema>
const PluginConfigFieldSchema = record({
  key: z.string(),
  label: text,
  description: maybe(z.string()),
  required: flag,
  /** "secret", "bool", "enum" or "number"; anything else is a text. */
  type: text,
  options: texts,
  placeholder: maybe(z.string()),
  multiline: flag,
})

export type PluginInstallation = z.infer<typeof PluginInstallationSchema>
export const PluginInstallationSchema = record({
  id: z.string(),
  plugin_key: text,
  name: text,
  description: maybe(z.string()),
  version: text,
  package_version_id: text,
  enabled: flag,
  granted_scopes: texts,
  config: anyRecord,
  config_schema: listOf(PluginConfigFieldSchema),
  configured_secrets: texts,
  surfaces: listOf(PluginSurfaceSchema),
  hooks: listOf(PluginHookSchema),
  resources: listOf(record({ key: text, type: text })),
})
export const PluginInstallationListResponseSchema = record({ plugins: z.array(PluginInstallationSchema) })
const installation = orElse(PluginInstallationSchema, { id: '' })

/** What a person agrees to before a plugin is installed. */
export type PluginPreview = z.infer<typeof PluginPreviewSchema>
export const PluginPreviewSchema = record({
  version_id: z.string(),
  version: text,
  manifest: record({
    name: text,
    description: maybe(z.string()),
    author: maybe(record({ name: text })),
    contributes: maybe(record({ hooks: listOf(PluginHookSchema) })),
  }),
  scopes: texts,
  /** Those that the installed version does not have. */
  added_scopes: texts,
  installed: flag,
  installed_version: textOrNull,
})

export const PluginSurfaceLaunchSchema = record({ url: z.string(), bridge_token: text })
export const PluginTokenIssueSchema = record({ token: z.string(), signing_secret: z.string() })
/** A tool that a hook's server offers to agents. */
export type PluginMCPTool = z.infer<typeof PluginMCPToolSchema>
const PluginMCPToolSchema = record({
  name: z.string(),
  description: text,
  approved: flag,
  /** It is not what it was when it was approved. */
  drifted: flag,
})
export const PluginMCPToolListSchema = record({
  tools: z.array(PluginMCPToolSchema),
})

export type PluginPackage = z.infer<typeof PluginPackageSchema>
export const PluginPackageSchema = record({
  id: z.string(),
  name: text,
  plugin_key: text,
  versions: listOf(record({ id: text, version: text, installed: flag, published_at: text, digest: text })),
})
const PluginPackageListSchema = record({ packages: z.array(PluginPackageSchema) })
const pluginPackage = orElse(PluginPackageSchema, { id: '' })

export type PluginHookResult = z.infer<typeof PluginHookResultSchema>
export const PluginHookResultSchema = record({
  /** "ok"; "refused" when the server did not call the plugin; anything else is a failure. */
  status: z.string(),
  hook_key: text,
  trigger: text,
  latency_ms: number,
  attempts: number,
  error: maybe(z.string()),
})

export type PluginInvocation = z.infer<typeof PluginInvocationSchema>
const PluginInvocationSchema = record({
  id: text,
  hook_key: text,
  trigger: text,
  status: text,
  planned_at: textOrNull,
  created_at: text,
  attempt: number,
  error: maybe(z.string()),
})
const PluginInvocationListSchema = z.array(PluginInvocationSchema)

/** What a plugin's document asks for. It comes out of a sandboxed frame, so nothing about it can be trusted. */
export interface PluginActionRequest {
  method: string
  path: string
  body?: unknown
  issueId?: string
}

export interface PluginHookRequest {
  /** "ui" for a button of the plugin's own, "manual" for a person's choice in a menu. */
  trigger: 'ui' | 'manual'
  issue_id?: string
  input?: unknown
}

const bridge = '/api/plugin-bridge/v1'
const fromInstallation = (installationId: string) => ({ 'X-Quorvel-Plugin-Installation': installationId })

/**
 * A plugin's call runs with the person's own rights, so its path must not lead out of the bridge. What an address parser makes
 * of it decides, not its spelling: "%2e%2e", "..\\" and a tab between the dots all climb. Servers may also decode "%2f".
 */
function bridgePath(asked: string): string {
  const { pathname, search } = new URL(bridge + asked, 'http://server.invalid')
  const climbs = decodeURIComponent(pathname)
    .split(/[/\\]/)
    .some((segment) => segment === '.' || segment === '..')
  if (climbs || !pathname.startsWith(`${bridge}/`)) throw new Error('A plugin asked for a path outside its bridge')
  return pathname + search
}

export function pluginsEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    listPluginInstallations: (workspaceId: string) => {
      const none = { plugins: [] }
      const answer = orElse(PluginInstallationListResponseSchema, none)
      return orIfMissing(read('GET /api/workspaces/:workspaceId/plugins', answer, { workspaceId }), none)
    },

    /** The first of two steps: shows what would be installed and writes nothing. */
    previewPlugin: (workspaceId: string, request: { version_id: string }) =>
      read(
        'POST /api/workspaces/:workspaceId/plugins/preview',
        orElse(PluginPreviewSchema, { version_id: '', manifest: {} }),
        { workspaceId, body: request, readOnly: true },
      ),

    installPlugin: (workspaceId: string, request: { version_id: string; granted_scopes: string[] }) =>
      read('POST /api/workspaces/:workspaceId/plugins', installation, { workspaceId, body: request }),

    uninstallPlugin: (workspaceId: string, installationId: string) =>
      send('DELETE /api/workspaces/:workspaceId/plugins/:installationId', { workspaceId, installationId }),

    configurePlugin: (workspaceId: string, installationId: string, request: { values: Record<string, unknown> }) =>
      read('PUT /api/workspaces/:workspaceId/plugins/:installationId/config', installation, {
        workspaceId,
        installationId,
        body: request,
      }),

    setPluginEnabled: (workspaceId: string, installationId: string, enabled: boolean) =>
      read(
        enabled
          ? 'POST /api/workspaces/:workspaceId/plugins/:installationId/enable'
          : 'POST /api/workspaces/:workspaceId/plugins/:installationId/disable',
        installation,
        { workspaceId, installationId },
      ),

    /** Ends the old token and signing secret. The new ones are shown once. */
    rotatePluginToken: (workspaceId: string, installationId: string) =>
      read(
        'POST /api/workspaces/:workspaceId/plugins/:installationId/token',
        orElse(PluginTokenIssueSchema, { token: '', signing_secret: '' }),
        { workspaceId, installationId },
      ),

    /** An address that serves one launch. */
    getPluginSurfaceLaunch: (workspaceId: string, installationId: string, surfaceKey: string) =>
      read(
        'GET /api/workspaces/:workspaceId/plugins/:installationId/surfaces/:surfaceKey/launch',
        orElse(PluginSurfaceLaunchSchema, { url: '' }),
        { workspaceId, installationId, surfaceKey },
      ),

    listPluginMCPTools: async (workspaceId: string, installationId: string, hookKey: string) => {
      const answer = orElse(PluginMCPToolListSchema, { tools: [] })
      const asked = { workspaceId, installationId, hookKey }
      return (await read('GET /api/workspaces/:workspaceId/plugins/:installationId/mcp/:hookKey/tools', answer, asked))
        .tools
    },

    /** Takes the whole approved set. An empty one withdraws the hook. */
    approvePluginMCPTools: (workspaceId: string, installationId: string, hookKey: string, tools: string[]) =>
      read('PUT /api/workspaces/:workspaceId/plugins/:installationId/mcp/:hookKey/tools', installation, {
        workspaceId,
        installationId,
        hookKey,
        body: { tools },
      }),

    listPluginInvocations: (workspaceId: string, installationId: string) =>
      read(
        'GET /api/workspaces/:workspaceId/plugins/:installationId/invocations',
        orElse(PluginInvocationListSchema, []),
        { workspaceId, installationId },
      ),

    listPluginPackages: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/plugins/packages', orElse(PluginPackageListSchema, { packages: [] }), {
        workspaceId,
      }),

    /** Takes a zip archive of the manifest and every file that it lists. */
    publishPluginPackage: async (workspaceId: string, bundle: Blob) => {
      const form = new FormData()
      form.append('bundle', bundle)
      const response = await postForm(http, path`/api/workspaces/${workspaceId}/plugins/packages`, form)
      if (!response.ok) {
        throw new Error(await http.parseErrorMessage(response, `Publishing failed: ${response.status}`))
      }
      return pluginPackage(await bodyOf(response), 'POST /api/workspaces/{id}/plugins/packages')
    },

    /** Publishes from the folder that the server's operator provides. */
    publishLocalPluginPackage: (workspaceId: string, name: string) =>
      read('POST /api/workspaces/:workspaceId/plugins/packages/local', pluginPackage, { workspaceId, body: { name } }),

    deletePluginPackage: (workspaceId: string, packageId: string) =>
      send('DELETE /api/workspaces/:workspaceId/plugins/packages/:packageId', { workspaceId, packageId }),

    /** A plugin's document holds no credential: its calls are made here, in the session of the person who looks at it. */
    callPluginAction: async (installationId: string, request: PluginActionRequest): Promise<unknown> => {
      const about = request.path === '/context' && request.issueId ? queryString({ issue_id: request.issueId }) : ''
      return http.fetch(bridgePath(request.path) + about, {
        method: request.method,
        headers: fromInstallation(installationId),
        ...(request.body !== undefined && { body: JSON.stringify(request.body) }),
      })
    },

    /** Answers once the hook has. */
    invokePluginHook: (installationId: string, hookKey: string, request: PluginHookRequest) =>
      read(
        'POST /api/plugin-bridge/v1/hooks/{key}',
        orElse(PluginHookResultSchema, {
          status: 'ok',
          hook_key: hookKey,
          trigger: request.trigger,
          latency_ms: 0,
          attempts: 1,
        }),
        { key: hookKey, body: request, headers: fromInstallation(installationId) },
      ),
  }
}
