import { QODER_PROVIDER } from '../runtimes/machine-locator.ts'

/**
 * Whether agents of a provider support tool servers from this workspace. Hosted agents are configured in their own
 * service.
 */
export const providerSupportsMcpConfig = (provider: string): boolean => provider !== QODER_PROVIDER
