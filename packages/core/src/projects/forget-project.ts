import { clearIssueSurfaceViewState } from '../collections/issues/surface-view-stores.ts'
import { issueScopeKey } from '../issues/surface/query-plan.ts'

/** Drops what this device remembers of a project of the current workspace that is gone. */
// placeholder: the places used last
export function forgetProject(projectId: string): void {
  clearIssueSurfaceViewState(issueScopeKey({ type: 'project', projectId }))
}
