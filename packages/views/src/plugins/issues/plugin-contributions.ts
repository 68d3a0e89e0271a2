import type { PluginHook, PluginInstallation, PluginSurface } from '@quorvel/core/api/endpoints/plugins.ts'
import { PLUGINS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { pluginInstallationsOptions } from '@quorvel/core/plugins/plugin-queries.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { isDesktopShell } from '../../platform/local-directory.ts'

export interface PluginSurfaceTarget {
  installation: PluginInstallation
  surface: PluginSurface
}

export interface PluginHookAction {
  installation: PluginInstallation
  hook: PluginHook
}

const ISSUE_PANEL = 'issue_panel'
const MODAL = 'modal'

function collectSurfaces(installations: readonly PluginInstallation[], type: string): PluginSurfaceTarget[] {
  const platform = isDesktopShell() ? 'desktop' : 'web'
  const isHere = ({ platforms = [] }: PluginSurface) => platforms.length === 0 || platforms.includes(platform)
  return installations
    .filter(({ enabled }) => enabled)
    .flatMap((installation) =>
      installation.surfaces
        .filter((surface) => surface.type === type && isHere(surface))
        .map((surface) => ({ installation, surface })),
    )
}

/** Plugin pages for the issue sidebar. */
const collectPanelSurfaces = (installations: readonly PluginInstallation[]) =>
  collectSurfaces(installations, ISSUE_PANEL)

/** Plugin pages that open in a dialog. */
export const collectModalSurfaces = (installations: readonly PluginInstallation[]) =>
  collectSurfaces(installations, MODAL)

/** Hooks that people can start from an issue's menu. */
export const collectManualHookActions = (installations: readonly PluginInstallation[]): PluginHookAction[] =>
  installations
    .filter(({ enabled }) => enabled)
    .flatMap((installation) =>
      installation.hooks.filter(({ triggers }) => triggers.includes('manual')).map((hook) => ({ installation, hook })),
    )

export const pluginSurfaceKey = ({ installation, surface }: PluginSurfaceTarget) => `${installation.id}:${surface.key}`
export const pluginHookActionKey = ({ installation, hook }: PluginHookAction) => `${installation.id}:${hook.key}`

const none: readonly PluginInstallation[] = []

/** Sends no request while the server has plugins turned off. */
function useContributions<Found>(collect: (installations: readonly PluginInstallation[]) => Found): Found {
  const enabled = useFeatureEnabled(PLUGINS_V1_FLAG, false)
  const ws = useWorkspaceId()
  const { data } = useQuery({ ...pluginInstallationsOptions(ws), enabled: enabled && ws !== '' })
  const installations = (enabled && data?.plugins) || none
  return useMemo(() => collect(installations), [collect, installations])
}

export const usePluginPanels = () => useContributions(collectPanelSurfaces)
export const usePluginModalSurfaces = () => useContributions(collectModalSurfaces)
export const usePluginHookActions = () => useContributions(collectManualHookActions)
