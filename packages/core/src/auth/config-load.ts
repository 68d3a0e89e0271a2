import { dropAnalytics, initAnalytics } from '../analytics/analytics.ts'
import { getApi } from '../api/client.ts'
import { configStore, receiveServerConfig } from '../config/config-store.ts'

/** Loads the server's configuration once. Resolves to whether it is loaded, and never rejects. */
export function createConfigLoad(): (appVersion?: string) => Promise<boolean> {
  let isLoaded = false
  let running: Promise<boolean> | undefined

  const load = async (appVersion?: string): Promise<boolean> => {
    const api = getApi()
    configStore.getState().setDaemonConfigStatus('loading')
    try {
      const config = await api.getConfig()
      // The page has connected to another server, which has its own configuration.
      if (api !== getApi()) return false
      receiveServerConfig(config)
      const { posthog_key: key, posthog_host: host = '', analytics_environment: environment } = config
      if (key) void initAnalytics({ key, host, appVersion, environment })
      else dropAnalytics()
      isLoaded = true
    } catch {
      if (api === getApi()) configStore.getState().setDaemonConfigStatus('error')
    }
    return isLoaded
  }

  return async (appVersion) => {
    if (isLoaded) return true
    running ??= load(appVersion).finally(() => (running = undefined))
    return running
  }
}
