import type { RuntimeConfig } from '@quorvel/core/desktop/bridge.ts'

export interface ServerAddressProps {
  runtimeConfig: RuntimeConfig
  /** Finishes once the page talks to the new server. */
  onServerConfigChange(config: RuntimeConfig): Promise<void>
}
