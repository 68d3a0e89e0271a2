import { QODER_PROVIDER } from '../runtimes/machine-locator.ts'

/** Whether the agents of a provider take tool servers from here. Hosted agents are set up with their service. */
export const providerSupportsMcpConfig = (provider: string): boolean => provider !== QODER_PROVIDER
