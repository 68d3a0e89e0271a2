import { z } from 'zod'
import type { Http } from '../http.ts'
import { path, queryString } from '../path.ts'
import { anyRecord, flag, listOf, maybe, number, record, text, textOrNull, texts } from './fields.ts'
import { bodyOf, callsOf, orElse, orIfMissing, postForm } from './shapes.ts'

/** A plugin function that runs on request, on a schedule or after an event. */
export type PluginHook = z.infer<typeof PluginHookSchema>
const PluginHookSchema = record({
  key: z.string(),
  name: text,
  triggers: texts,
  schedule: maybe(record({ cron: text, timezone: text, next_run_at: textOrNull })),
  transport: maybe(z.string()),
})

/** A page of a plugin that is embedded in the application. */
export type PluginSurface = z.infer<typeof PluginSurfaceSchema>
const PluginSurfaceSchema = record({
  key: z.string(),
  type: text,
  name: text,
  /** The platforms on which the page is available. If absent or empty, it is available on all. */
  platforms: maybe(z.array(z.string())),
})

/** A setting that the plugin defines. */
export type PluginConfigField = z.infer<typeof PluginConfigFieldSchema>
const PluginConfigFieldSchema = record({
  key: z.string(),
  label: text,
  description: maybe(z.string()),
  required: flag,
  /** "secret", "bool", "enum" or "number". Any other type is a string. */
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

/** What a person must agree to before a plugin is installed. */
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
  /** Permissions that the installed version doesn't have. */
  added_scopes: texts,
  installed: flag,
  installed_version: textOrNull,
})

export const PluginSurfaceLaunchSchema = record({ url: z.string(), bridge_token: text })
export const PluginTokenIssueSchema = record({ token: z.string(), signing_secret: z.string() })
/** A tool that a hook's MCP server offers to agents. */
export type PluginMCPTool = z.infer<typeof PluginMCPToolSchema>
const PluginMCPToolSchema = record({
  name: z.string(),
  description: text,
  approved: flag,
  /** The tool has changed since it was approved. */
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
  /** "ok", or "refused" if the server did not call the plugin. Anything else is a failure. */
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

/** A request from a plugin's page. It comes from a sandboxed frame and must not be trusted. */
export interface PluginActionRequest {
  method: string
  path: string
  body?: unknown
  issueId?: string
}

export interface PluginHookRequest {
  /** "ui" for a button on the plugin's own page, "manual" for a menu item. */
  trigger: 'ui' | 'manual'
  issue_id?: string
  input?: unknown
}

const bridge = '/api/plugin-bridge/v1'
const fromInstallation = (installationId: string) => ({ 'X-Quorvel-Plugin-Installation': installationId })

/**
 * A plugin's call runs with the person's own rights, so its path must not leave the bridge's endpoints. The path is
 * checked after URL parsing, because "%2e%2e", "..\\" and a tab between the dots all lead to the parent folder. Some
 * servers also decode "%2f".
 */
function bridgePath(asked: string): string {
  const { pathname, search } = new URL(bridge + asked, 'http://server.invalid')
  const hasDotSegment = decodeURIComponent(pathname)
    .split(/[/\\]/)
    .some((segment) => segment === '.' || segment === '..')
  if (hasDotSegment || !pathname.startsWith(`${bridge}/`))
    throw new Error('A plugin asked for a path outside its bridge')
  return pathname + search
}

export function pluginsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    listPluginInstallations: (workspaceId: string) => {
      const none = { plugins: [] }
      const answer = orElse(PluginInstallationListResponseSchema, none)
      return orIfMissing(read('GET /api/workspaces/:workspaceId/plugins', answer, { workspaceId }), none)
    },

    /** The first of two steps: returns what would be installed, without installing it. */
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

    /** Invalidates the old token and signing secret. The new ones are returned only once. */
    rotatePluginToken: (workspaceId: string, installationId: string) =>
      read(
        'POST /api/workspaces/:workspaceId/plugins/:installationId/token',
        orElse(PluginTokenIssueSchema, { token: '', signing_secret: '' }),
        { workspaceId, installationId },
      ),

    /** Returns the URL of a plugin's page, which is valid for one launch. */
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

    /** Replaces the set of approved tools. An empty set withdraws the approval of the hook. */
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

    /** Expects a zip archive with the manifest and every file that it lists. */
    publishPluginPackage: async (workspaceId: string, bundle: Blob) => {
      const form = new FormData()
      form.append('bundle', bundle)
      const response = await postForm(http, path`/api/workspaces/${workspaceId}/plugins/packages`, form)
      if (!response.ok) {
        throw new Error(await http.parseErrorMessage(response, `Publishing failed: ${response.status}`))
      }
      return pluginPackage(await bodyOf(response), 'POST /api/workspaces/{id}/plugins/packages')
    },

    /** Publishes a plugin from the folder that the server's operator has configured. */
    publishLocalPluginPackage: (workspaceId: string, name: string) =>
      create('POST /api/workspaces/:workspaceId/plugins/packages/local', pluginPackage, {
        workspaceId,
        body: { name },
      }),

    deletePluginPackage: (workspaceId: string, packageId: string) =>
      send('DELETE /api/workspaces/:workspaceId/plugins/packages/:packageId', { workspaceId, packageId }),

    /**
     * A plugin's page has no credentials. The application makes its calls, in the session of the person who views it.
     */
    callPluginAction: async (installationId: string, request: PluginActionRequest): Promise<unknown> => {
      const about = request.path === '/context' && request.issueId ? queryString({ issue_id: request.issueId }) : ''
      return http.fetch(bridgePath(request.path) + about, {
        method: request.method,
        headers: fromInstallation(installationId),
        ...(request.body !== undefined && { body: JSON.stringify(request.body) }),
      })
    },

    /** Resolves when the plugin's hook has responded. */
    invokePluginHook: (installationId: string, hookKey: string, request: PluginHookRequest) =>
      create(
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
