import type { RuntimeConfig } from '@quorvel/core/desktop/bridge.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { LOCAL_DEV_RUNTIME_CONFIG, runtimeConfigFromApiUrl, SERVER_URL_KEY } from '../../shared/runtime-config.ts'

/** The configured server, used unless the user has chosen another one. */
function defaultConfig(): RuntimeConfig {
  const loaded = window.desktopAPI?.runtimeConfig
  return loaded?.ok ? loaded.config : LOCAL_DEV_RUNTIME_CONFIG
}

export const getDefaultDesktopServerUrl = (): string => defaultConfig().apiUrl

/** Thrown if the entered text is not a valid server address. */
export class UnusableAddressError extends Error {}

/** Stores the address for the next start. */
export function saveDesktopServerConfig(address: string): RuntimeConfig {
  const config = readAddress(address)
  defaultStorage.setItem(SERVER_URL_KEY, config.apiUrl)
  return config
}

export function resetDesktopServerConfig(): RuntimeConfig {
  defaultStorage.removeItem(SERVER_URL_KEY)
  return defaultConfig()
}

function readAddress(address: string): RuntimeConfig {
  try {
    return runtimeConfigFromApiUrl(address)
  } catch (cause) {
    throw new UnusableAddressError('Not the address of a server', { cause })
  }
}
