import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { api } from '../api/client.ts'
import type { PluginHookRequest } from '../api/endpoints/plugins.ts'
import { refresh } from '../cache/entries.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { useSecretWrite } from '../workspace/use-secret-write.ts'
import { pluginKeys } from './plugin-keys.ts'
import { pluginLaunchesKey } from './plugin-queries.ts'

export function useInvalidatePlugins(ws: string): () => void {
  const client = useQueryClient()
  return useCallback(() => refresh(client, pluginKeys.all(ws)), [client, ws])
}

/**
 * The entries to refetch after a change of a plugin. They include the launches of open panels, because a panel depends
 * on the plugin's settings and version.
 */
const changedBy = (ws: string) => [pluginKeys.all(ws), pluginLaunchesKey(ws)]

const usePluginWrite = <Variables, Answer>(ws: string, call: (variables: Variables) => Promise<Answer>) =>
  useRefreshingMutation(call, changedBy(ws))

/** Loads a version's permissions for the consent screen. A mutation, so that it never refetches by itself. */
export const usePreviewPlugin = (ws: string) =>
  useWorkspaceMutation({
    mutationFn: (request: Parameters<typeof api.previewPlugin>[1]) => api.previewPlugin(ws, request),
  })

export const useInstallPlugin = (ws: string) =>
  usePluginWrite(ws, (request: Parameters<typeof api.installPlugin>[1]) => api.installPlugin(ws, request))

export const useUninstallPlugin = (ws: string) =>
  usePluginWrite(ws, (installationId: string) => api.uninstallPlugin(ws, installationId))

/**
 * Saves a plugin's settings. Not a mutation, because the mutation cache would keep the values, which can contain
 * secrets.
 */
export const useConfigurePlugin = (ws: string, installationId: string) =>
  useSecretWrite(
    (values: Record<string, unknown>) => api.configurePlugin(ws, installationId, { values }),
    changedBy(ws),
  )

export const useSetPluginEnabled = (ws: string) =>
  usePluginWrite(ws, ({ installationId, enabled }: { installationId: string; enabled: boolean }) =>
    api.setPluginEnabled(ws, installationId, enabled),
  )

/**
 * Saves which of a hook's tools agents may use. Takes the complete set. An empty one withdraws the hook from all
 * agents.
 */
export const useApprovePluginMCPTools = (ws: string, installationId: string, hookKey: string) =>
  usePluginWrite(ws, (tools: string[]) => api.approvePluginMCPTools(ws, installationId, hookKey, tools))

/** Uploads a plugin package as a zip archive. */
export const usePublishPluginPackage = (ws: string) =>
  usePluginWrite(ws, (bundle: Blob) => api.publishPluginPackage(ws, bundle))

export const useDeletePluginPackage = (ws: string) =>
  usePluginWrite(ws, (packageId: string) => api.deletePluginPackage(ws, packageId))

export interface PluginHookCall {
  installationId: string
  hookKey: string
  trigger: PluginHookRequest['trigger']
  issueId?: string
  input?: unknown
}

/** Lets components find running calls, because the menu that started one has unmounted. */
export const invokePluginHookKey = ['invoke-plugin-hook'] as const

/** Refreshes nothing: only the caller knows what the hook may have changed. */
export const useInvokePluginHook = () =>
  useWorkspaceMutation({
    mutationKey: invokePluginHookKey,
    mutationFn: ({ installationId, hookKey, trigger, issueId, input }: PluginHookCall) =>
      api.invokePluginHook(installationId, hookKey, {
        trigger,
        ...(issueId !== undefined && { issue_id: issueId }),
        ...(input !== undefined && { input }),
      }),
  })
