import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { memo, type ComponentType } from 'react'
import type { Space } from '../../layout/space-for-path.ts'
import { AutopilotsPanel } from './autopilots.tsx'
import { ChatPeek } from './chat.tsx'
import { TeamPanel } from './team/team-panel.tsx'
import { GuestWorkPanel } from './work/guest-work-panel.tsx'
import { WorkPanel } from './work/work-panel.tsx'

/** Loaded on first use, because it includes the code for live editing, which isn't needed on startup. */
const DocTree = lazyComponent(async () => ({ default: (await import('./docs/doc-tree.tsx')).DocTree }))

/**
 * The left panel of each space, except for guests, who always have their own. Chat's is only shown as a preview, because
 * the chat page has its own list.
 */
const panels: Partial<Record<Space, ComponentType>> = {
  work: WorkPanel,
  team: TeamPanel,
  docs: DocTree,
  autopilots: AutopilotsPanel,
  chat: ChatPeek,
}

/** Whether the preview of the space is as wide as a list column. */
export const hasListPeek = (space: Space): boolean => space === 'chat'

/** Memoised, because the column around it renders on every navigation. */
export const PanelContent = memo(function PanelContent({ space }: { space: Space }) {
  const isGuest = useIsGuest(useWorkspaceId())
  const Panel = isGuest ? GuestWorkPanel : panels[space]
  return Panel && <Panel />
})
