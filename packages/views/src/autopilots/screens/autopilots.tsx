/*
 * Shows the list of autopilots or, if the search parameters select that tab, the wakeups of the
 * workspace.
 */
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { WorkspaceWakeups } from '../../issue-wakeups/components/workspace-wakeups.tsx'
import { isWakeupsTab } from '../../issue-wakeups/wakeups-tab.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { AutopilotList } from '../list/autopilot-list.tsx'

export default function AutopilotsPage() {
  const { searchParams } = useNavigation()
  const ws = useWorkspaceId()
  if (!isWakeupsTab(searchParams)) return <AutopilotList />
  // The key remounts the wakeups when the workspace changes, so their state starts afresh.
  return (
    <div className="flex h-full flex-col">
      <WorkspaceWakeups key={ws} />
    </div>
  )
}
