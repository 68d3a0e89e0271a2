import { CAPABILITY_SECTIONS, SETTINGS_SECTIONS, type AdvancedSection } from '@quorvel/core/agents/settings-sections.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import { providerSupportsMcpConfig } from '@quorvel/core/tool-servers/provider-support.ts'

interface SectionContext {
  /** The provider of the agent's runtime. Undefined if the agent has no runtime. */
  provider: string | undefined
  canEdit: boolean
  /** Whether the server supports connected apps. */
  hasApps: boolean
}

export interface OfferedSection {
  id: AdvancedSection
  /** The key of the section's title in `agents:tabs`. */
  labelKey: (typeof SETTINGS_SECTIONS | typeof CAPABILITY_SECTIONS)[number]['labelKey'] | 'qoder_agent'
}

/** Returns the sections of an agent's settings that its runtime supports and that the viewer may see. */
export function offeredSections({ provider, canEdit, hasApps }: SectionContext): {
  settings: OfferedSection[]
  capabilities: OfferedSection[]
} {
  if (provider === QODER_PROVIDER)
    return {
      settings: [
        { id: 'general', labelKey: 'general' },
        { id: 'access', labelKey: 'access' },
        { id: 'runtime_config', labelKey: 'qoder_agent' },
      ],
      capabilities: [],
    }
  const isOffered: Partial<Record<AdvancedSection, boolean>> = {
    env: canEdit,
    runtime_config: provider === 'openclaw',
    mcp_config: provider === undefined || providerSupportsMcpConfig(provider),
    composio_mcp: hasApps && canEdit,
  }
  const offered = ({ id }: OfferedSection) => isOffered[id] ?? true
  return { settings: SETTINGS_SECTIONS.filter(offered), capabilities: CAPABILITY_SECTIONS.filter(offered) }
}
