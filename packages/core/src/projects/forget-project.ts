import { useRecentContextStore } from '../chat/recent-context-store.ts'
import { clearIssueSurfaceViewState } from '../collections/issues/surface-view-stores.ts'
import { issueScopeKey } from '../issues/surface/query-plan.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'

/** Removes everything that this device stores about a deleted project of the current workspace. */
export function forgetProject(projectId: string): void {
  clearIssueSurfaceViewState(issueScopeKey({ type: 'project', projectId }))
  useRecentContextStore.getState().forgetContext(getCurrentWsId() ?? '', { type: 'project', id: projectId })
}
