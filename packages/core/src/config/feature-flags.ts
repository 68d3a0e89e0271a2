import { useConfigStore } from './config-store.ts'

/** The docs pages, their panel and mentions of docs. */
export const DOCS_V1_FLAG = 'docs_v1'
/** Connected apps in chat, issues, agents and settings. */
export const COMPOSIO_MCP_APPS_FLAG = 'composio_mcp_apps'
export const PLUGINS_V1_FLAG = 'plugins_v1'
export const WORKSPACE_GUESTS_FLAG = 'workspace_guests'
/** Machines that the server starts on request. */
export const CLOUD_RUNTIME_FLAG = 'cloud_runtime'

/** Only exactly `true` turns a feature on, so that unknown values leave it off. */
export const featureFlagEnabled = (flags: Record<string, unknown>, flag: string): boolean => flags[flag] === true

/** Whether the server has enabled a feature. Returns the default until the server has announced it. */
export const useFeatureEnabled = (flag: string, defaultValue: boolean): boolean =>
  useConfigStore(({ featureFlags }) =>
    Object.hasOwn(featureFlags, flag) ? featureFlagEnabled(featureFlags, flag) : defaultValue,
  )
