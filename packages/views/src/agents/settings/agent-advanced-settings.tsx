import type { AdvancedSection } from '@quorvel/core/agents/settings-sections.ts'
import { COMPOSIO_MCP_APPS_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { QODER_PROVIDER } from '@quorvel/core/runtimes/machine-locator.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { DiscardQuestion } from '@quorvel/ui/components/discard-question.tsx'
import { moveBetweenTabs } from '@quorvel/ui/lib/move-between-tabs.ts'
import { useId, useState } from 'react'
import { AgentAppsTab } from '../apps/agent-apps-tab.tsx'
import { CustomArgsTab } from '../capabilities/custom-args-tab.tsx'
import { EnvTab } from '../capabilities/env-tab.tsx'
import { McpConfigTab } from '../capabilities/mcp-config-tab.tsx'
import { SkillsTab } from '../capabilities/skills-tab.tsx'
import { AgentAccessSettings } from './access/agent-access-settings.tsx'
import { AgentLifecycleSection, type AgentLifecycle } from './agent-lifecycle-section.tsx'
import { AgentDetailInspector, type AgentDetailInspectorProps } from './general/agent-detail-inspector.tsx'
import { offeredSections, type OfferedSection } from './offered-sections.ts'
import { QoderAgentTab } from './runtime-config/qoder-agent-tab.tsx'
import { RuntimeConfigTab } from './runtime-config/runtime-config-tab.tsx'

export interface AgentAdvancedSettingsProps extends Omit<AgentDetailInspectorProps, 'footer' | 'onDirtyChange'> {
  /** The id of the open section. Undefined while the dialog is closed. */
  section: AdvancedSection | undefined
  onSectionChange: (section: AdvancedSection | undefined) => void
  lifecycle?: AgentLifecycle
}

/**
 * The dialog with all settings of an agent, divided into sections. It asks for confirmation before unsaved changes are
 * discarded.
 */
export function AgentAdvancedSettings({ section, onSectionChange, lifecycle, ...props }: AgentAdvancedSettingsProps) {
  const { t } = useT('agents')
  const { agent, runtime, canEdit } = props
  const hasApps = useFeatureEnabled(COMPOSIO_MCP_APPS_FLAG, false)
  const groups = offeredSections({ provider: runtime?.provider, canEdit, hasApps })
  const offered = [...groups.settings, ...groups.capabilities]
  const active = offered.find(({ id }) => id === section) ?? offered[0]!
  const panelId = useId()
  const [isDirty, setDirty] = useState(false)
  const [pending, setPending] = useState<AdvancedSection>()

  const leave = (next: AdvancedSection | undefined) => {
    setDirty(false)
    setPending(undefined)
    onSectionChange(next)
  }
  const request = (next: AdvancedSection) => {
    if (next === active.id) return
    if (isDirty) setPending(next)
    else leave(next)
  }
  const isOpen = section !== undefined
  // Keeps the last section, so that the content stays visible during the closing animation.
  const [shown, setShown] = useState(active)
  if (isOpen && shown.id !== active.id) setShown(active)
  const label = (entry: OfferedSection) => t(($) => $.tabs[entry.labelKey])
  return (
    <>
      <Dialog open={isOpen} isChanged={isDirty} onOpenChange={(open) => !open && leave(undefined)}>
        <DialogContent className="flex h-[min(46rem,calc(100dvh-3rem))] flex-col gap-0 overflow-hidden p-0 sm:max-w-[66rem]">
          <DialogHeader className="flex-none border-b border-border px-5 py-4">
            <DialogTitle>{t(($) => $.detail.settings)}</DialogTitle>
            <DialogDescription className="truncate">{agent.name}</DialogDescription>
          </DialogHeader>
          <div className="flex min-h-0 flex-1 flex-col sm:flex-row">
            <SectionTabs groups={groups} active={shown.id} panelId={panelId} label={label} onChoose={request} />
            <div
              // The key remounts the scroll container, so that each section starts at its top.
              key={shown.id}
              id={panelId}
              role="tabpanel"
              aria-labelledby={`${panelId}-${shown.id}`}
              className="min-h-0 min-w-0 flex-1 overflow-y-auto px-5 pt-4 pb-8 [scrollbar-gutter:stable]"
            >
              <h2 className="mb-4 text-title-sm">{label(shown)}</h2>
              <div className={cn(shown.id !== 'general' && 'max-w-2xl')}>
                <SectionContent id={shown.id} {...props} lifecycle={lifecycle} onDirtyChange={setDirty} />
              </div>
            </div>
          </div>
        </DialogContent>
      </Dialog>
      <DiscardQuestion
        open={pending !== undefined}
        onKeep={() => setPending(undefined)}
        onDiscard={() => pending && leave(pending)}
      />
    </>
  )
}

interface SectionTabsProps {
  groups: ReturnType<typeof offeredSections>
  active: AdvancedSection
  panelId: string
  label: (section: OfferedSection) => string
  onChoose: (section: AdvancedSection) => void
}

function SectionTabs({ groups, active, panelId, label, onChoose }: SectionTabsProps) {
  const { t } = useT('agents')
  const entries = [
    { title: t(($) => $.tabs.settings), sections: groups.settings },
    { title: t(($) => $.tabs.capabilities), sections: groups.capabilities },
  ].filter(({ sections }) => sections.length > 0)
  return (
    <div
      role="tablist"
      aria-orientation="vertical"
      aria-label={t(($) => $.tabs.section_navigation_aria)}
      tabIndex={-1}
      onKeyDown={moveBetweenTabs}
      className="flex flex-none gap-1 overflow-x-auto border-b border-border p-2 sm:w-56 sm:flex-col sm:gap-4 sm:overflow-y-auto sm:border-r sm:border-b-0 sm:p-3"
    >
      {entries.map(({ title, sections }) => (
        <div key={title} role="presentation" className="flex gap-1 sm:flex-col sm:gap-0.5">
          <p className="hidden px-2 pb-1 text-caption font-medium text-muted-foreground sm:block">{title}</p>
          {sections.map((entry) => (
            <button
              key={entry.id}
              id={`${panelId}-${entry.id}`}
              type="button"
              role="tab"
              aria-selected={entry.id === active}
              aria-controls={panelId}
              tabIndex={entry.id === active ? 0 : -1}
              onClick={() => onChoose(entry.id)}
              className={cn(
                'flex h-8 flex-none items-center rounded-sm px-2 text-left text-label font-normal whitespace-nowrap text-muted-foreground',
                'hover:bg-surface-hover aria-selected:bg-sidebar-accent aria-selected:font-medium aria-selected:text-foreground',
              )}
            >
              <span className="truncate">{label(entry)}</span>
            </button>
          ))}
        </div>
      ))}
    </div>
  )
}

interface SectionContentProps extends Omit<AgentDetailInspectorProps, 'footer' | 'onDirtyChange'> {
  id: AdvancedSection
  lifecycle: AgentLifecycle | undefined
  onDirtyChange: (dirty: boolean) => void
}

function SectionContent({ id, lifecycle, onDirtyChange, ...props }: SectionContentProps) {
  const { agent, runtime, members, currentUserId, canEdit, onUpdate } = props
  const onSave = (changes: Partial<Agent>) => onUpdate(agent.id, changes)
  const saved = { agent, onSave, onDirtyChange }
  const ofRuntime = { agent, runtime, currentUserId, canEdit }
  switch (id) {
    case 'general':
      return (
        <AgentDetailInspector
          {...props}
          onDirtyChange={onDirtyChange}
          footer={lifecycle && <AgentLifecycleSection {...lifecycle} archived={Boolean(agent.archived_at)} />}
        />
      )
    case 'access':
      return <AgentAccessSettings {...{ agent, members, currentUserId, canEdit, onDirtyChange, onUpdate }} />
    case 'env':
      return <EnvTab agent={agent} onDirtyChange={onDirtyChange} />
    case 'custom_args':
      return <CustomArgsTab {...saved} runtimeDevice={runtime} />
    case 'runtime_config':
      return runtime?.provider === QODER_PROVIDER ? (
        <QoderAgentTab key={agent.id} {...saved} canEdit={canEdit} />
      ) : (
        <RuntimeConfigTab {...saved} />
      )
    case 'skills':
      return <SkillsTab {...ofRuntime} />
    case 'mcp_config':
      return <McpConfigTab {...ofRuntime} {...saved} />
    case 'composio_mcp':
      return <AgentAppsTab agent={agent} />
  }
}
