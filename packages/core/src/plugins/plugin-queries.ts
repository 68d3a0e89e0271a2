import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { pluginKeys } from './plugin-keys.ts'

/**
 * Not below the other plugin entries: after a lost connection those are read again, and a new launch would reload every open panel and
 * lose what was typed there.
 */
export const pluginLaunchesKey = (ws: string) => ['plugin-surface-launches', ws] as const

export const pluginInstallationsOptions = (ws: string) =>
  queryOptions({
    queryKey: pluginKeys.installed(ws),
    queryFn: () => api.listPluginInstallations(ws),
    enabled: ws !== '',
  })

/** What the workspace itself has published. */
export const pluginPackagesOptions = (ws: string) =>
  queryOptions({
    queryKey: pluginKeys.packages(ws),
    queryFn: () => api.listPluginPackages(ws),
    enabled: ws !== '',
  })

/**
 * Where one frame finds its document. The answer's proof serves a single launch, so no two frames share an entry, none is kept, and
 * a failure is shown at once.
 */
export const pluginSurfaceLaunchOptions = (
  ws: string,
  installationId: string,
  surfaceKey: string,
  packageVersionId: string,
  /** Unique to the frame. */
  launchInstance: string,
  issueId?: string,
) =>
  queryOptions({
    queryKey: [...pluginLaunchesKey(ws), installationId, surfaceKey, packageVersionId, launchInstance, issueId ?? ''],
    queryFn: () => api.getPluginSurfaceLaunch(ws, installationId, surfaceKey),
    enabled: ws !== '' && installationId !== '' && surfaceKey !== '',
    staleTime: 0,
    gcTime: 0,
    refetchOnMount: 'always',
    refetchOnReconnect: false,
    retry: false,
  })

/** Long enough for a panel that is drawn twice, short enough to show what has just happened. */
const BRIEFLY_MS = 5000

/** The last calls of a plugin's hooks. */
export const pluginInvocationsOptions = (ws: string, installationId: string) =>
  queryOptions({
    queryKey: pluginKeys.invocations(ws, installationId),
    queryFn: () => api.listPluginInvocations(ws, installationId),
    enabled: ws !== '' && installationId !== '',
    staleTime: BRIEFLY_MS,
  })

/** The tools that a hook offers to agents. Each read goes out to the plugin's own server. */
export const pluginMCPToolsOptions = (ws: string, installationId: string, hookKey: string) =>
  queryOptions({
    queryKey: pluginKeys.mcpTools(ws, installationId, hookKey),
    queryFn: () => api.listPluginMCPTools(ws, installationId, hookKey),
    enabled: ws !== '' && installationId !== '' && hookKey !== '',
    staleTime: BRIEFLY_MS,
    retry: false,
  })
