import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { pluginKeys } from './plugin-keys.ts'

/**
 * The cache key of all panel launches. It is separate from the other plugin entries, which are refetched after a lost
 * connection: a new launch would reload every open panel and lose what was typed there.
 */
export const pluginLaunchesKey = (ws: string) => ['plugin-surface-launches', ws] as const

export const pluginInstallationsOptions = (ws: string) =>
  queryOptions({
    queryKey: pluginKeys.installed(ws),
    queryFn: () => api.listPluginInstallations(ws),
    enabled: ws !== '',
  })

/** The packages that were uploaded to this workspace. */
export const pluginPackagesOptions = (ws: string) =>
  queryOptions({
    queryKey: pluginKeys.packages(ws),
    queryFn: () => api.listPluginPackages(ws),
    enabled: ws !== '',
  })

/**
 * The address and token for one plugin frame. A token works only once, so every frame has its own entry, which is
 * neither kept nor retried.
 */
export const pluginSurfaceLaunchOptions = (
  ws: string,
  installationId: string,
  surfaceKey: string,
  packageVersionId: string,
  /** A unique id for each mounted frame. */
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

/** The last calls of a plugin's hooks. */
export const pluginInvocationsOptions = (ws: string, installationId: string) =>
  queryOptions({
    queryKey: pluginKeys.invocations(ws, installationId),
    queryFn: () => api.listPluginInvocations(ws, installationId),
    enabled: ws !== '' && installationId !== '',
    ...withoutEvents,
  })

/** The tools that a hook offers to agents. Each request is forwarded to the plugin's own server. */
export const pluginMCPToolsOptions = (ws: string, installationId: string, hookKey: string) =>
  queryOptions({
    queryKey: pluginKeys.mcpTools(ws, installationId, hookKey),
    queryFn: () => api.listPluginMCPTools(ws, installationId, hookKey),
    enabled: ws !== '' && installationId !== '' && hookKey !== '',
    ...withoutEvents,
    retry: false,
  })
