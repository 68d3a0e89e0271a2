import { z } from 'zod'
import type { Workspace } from '../../types/workspace.ts'
import type { Http } from '../http.ts'
import { record, text, textOrNull } from './fields.ts'
import { callsOf, orFail } from './shapes.ts'

const WorkspaceSchema: z.ZodType<Workspace> = record({
  id: z.string(),
  slug: z.string(),
  name: text,
  issue_prefix: text,
  pinned_at: textOrNull,
})
const workspaceRecord = orFail(WorkspaceSchema, 'Invalid workspace response')

export function workspacesEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    /**
     * Fails on an invalid response, because an empty list would tell the window that all its workspaces were deleted.
     */
    listWorkspaces: () =>
      read('GET /api/workspaces', orFail(z.array(WorkspaceSchema), 'Could not load the workspaces'), {
        isUrgent: true,
      }),

    createWorkspace: (workspace: { name: string; slug: string; issue_prefix?: string }) =>
      create('POST /api/workspaces', workspaceRecord, { body: workspace }),

    updateWorkspace: (workspaceId: string, patch: Partial<Omit<Workspace, 'id' | 'pinned_at' | 'created_at'>>) =>
      read('PATCH /api/workspaces/:id', workspaceRecord, { id: workspaceId, body: patch }),

    deleteWorkspace: (workspaceId: string) => send('DELETE /api/workspaces/:id', { id: workspaceId }),

    leaveWorkspace: (workspaceId: string) => send('POST /api/workspaces/:id/leave', { id: workspaceId }),

    setWorkspacePinned: (workspaceId: string, pinned: boolean) =>
      read('PUT /api/workspaces/:id/pin', orFail(record({ pinned_at: textOrNull }), 'Invalid pin response'), {
        id: workspaceId,
        body: { pinned },
      }),
  }
}
