import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Collapsible, CollapsibleContent } from '@quorvel/ui/components/collapsible.tsx'
import { useState } from 'react'
import { IssueSidebarSectionHeader } from '../../issues/sidebar/issue-sidebar-section-header.tsx'
import { PluginSurfaceFrame } from '../surface/plugin-surface-frame.tsx'
import { pluginSurfaceKey, usePluginPanels } from './plugin-contributions.ts'

/** The issue sidebar's section with the panels of plugins. */
export function PluginPanelSection({ issueId }: { issueId: string }) {
  const { t } = useT('issues')
  const wsId = useWorkspaceId()
  const panels = usePluginPanels()
  const [open, setOpen] = useState(true)
  if (panels.length === 0) return null
  return (
    <section>
      <IssueSidebarSectionHeader
        title={t(($) => $.plugins.panels)}
        open={open}
        onOpenChange={setOpen}
        count={panels.length}
      />
      <Collapsible open={open}>
        {/* Stays mounted so that text typed into a panel survives collapsing the section. */}
        <CollapsibleContent keepMounted>
          <div className="flex flex-col gap-2 px-5 pt-1">
            {panels.map((panel) => (
              <PluginSurfaceFrame
                key={pluginSurfaceKey(panel)}
                wsId={wsId}
                installation={panel.installation}
                surface={panel.surface}
                issueId={issueId}
              />
            ))}
          </div>
        </CollapsibleContent>
      </Collapsible>
    </section>
  )
}
