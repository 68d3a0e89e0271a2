/*
 * Serves quick actions, which are saved prompts that a member can run on an issue, and the route
 * that runs them. The table handles storage, and its rules decide who can see, edit and publish an
 * action. Running one doesn't start an agent directly: it checks the target, counts the use and
 * posts the prompt as a comment that mentions the target.
 */
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { initially, oneOf, optional, text } from '../engine/fields.ts'
import type { Stored } from '../engine/records.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { table } from '../engine/table.ts'
import { change } from '../engine/write.ts'
import { createComment } from '../issues/edit-comments.ts'
import { checkStart, workerOf } from '../runs/runs.ts'
import { agents } from './agents.ts'
import { squads } from './squads.ts'

interface QuickAction extends Stored {
  workspace_id: string
  owner_id: string
  name: string
  prompt: string
  visibility: string
  assignee_type: string
  assignee_id: string
  status: string
  use_count?: number
}

/**
 * An archived agent or squad counts as missing, so callers have just one case to handle.
 */
const targetOf = ({ store }: Pick<WorkspaceCall, 'store'>, { assignee_type, assignee_id }: QuickAction) => {
  const found = assignee_id ? (assignee_type === 'squad' ? squads : agents).find(store, assignee_id) : undefined
  return found && !found.archived_at ? found : undefined
}

const quickActions = table<QuickAction>({
  kind: 'quick_action',
  path: '/api/quick-actions',
  list: 'quick_actions',
  fields: {
    name: text(1, 100),
    description: optional(text(0, 500)),
    prompt: text(1, 20_000),
    visibility: initially('private', oneOf('public', 'private')),
    assignee_type: initially('', oneOf('', 'agent', 'squad')),
    assignee_id: initially('', text()),
    status: initially('active', oneOf('active', 'archived')),
  },
  given: ({ userId }) => ({ owner_id: userId }),
  // Without an action the question is about the list as a whole, for which being a member is
  // enough. Another person's private action stays hidden, even from admins.
  read: (call, action) =>
    atLeast(call, 'member') && (!action || action.visibility === 'public' || action.owner_id === call.userId),
  // Anybody whom the table lets in may create an action, which is the case without one. Changing
  // it takes its owner or an admin.
  write: (call, action) => atLeast(call, 'admin') || !action || action.owner_id === call.userId,
  event: 'quick_action',
  order: 'name',
  only: ['list', 'create', 'patch', 'delete'],
  check(call, next, held) {
    // What needs an admin is the step to public, including creating an action as public. The owner
    // can still edit the prompt of one that is already public.
    if (next.visibility === 'public' && held?.visibility !== 'public' && !atLeast(call, 'admin'))
      refuse(403, 'Only owners and admins can offer a quick action to everyone.', { code: 'forbidden' })
  },
  // The stored count overrides the 0 given first. `target_missing` appears when an assignee was
  // chosen but is gone, so an action that never had one shows neither a name nor a warning.
  show(call, action) {
    const target = targetOf(call, action)
    return {
      use_count: 0,
      ...action,
      ...(target && { target_name: target.name, target_public: target['visibility'] !== 'private' }),
      ...(action.assignee_id && !target && { target_missing: true }),
    }
  },
})

export const quickActionRoutes = [
  ...quickActions.routes,
  forMembers('POST /api/issues/:id/quick-actions/:quickActionId/run', (call) => {
    const { store, params, workspace, userId } = call
    const action = quickActions.find(store, params['quickActionId'] ?? '')
    // The rule for reading is repeated here because `find` looks up the id without it.
    const isMine = action?.visibility === 'public' || action?.owner_id === userId
    if (action?.workspace_id !== workspace.id || !isMine) return gone('quick action')
    const target = targetOf(call, action)
    if (action.assignee_id && !target)
      return refuse(422, 'The agent of this quick action is gone. Choose another one.', {
        code: 'target_unavailable',
      })
    // Check first, so that a rejected action doesn't post a comment.
    const worker = workerOf(call, action.assignee_type, action.assignee_id)
    if (worker) checkStart(call, worker.agentId)
    return store.commit(() => {
      // The first run turns a missing count into 1. The count and the comment share one commit.
      change(call, quickActions, action.id, { fields: ({ use_count = 0 }) => ({ use_count: use_count + 1 }) })
      // The mention comes before the prompt and names the type and id of the target. Without a
      // target, the comment is the bare prompt.
      const mention = target ? `[@${target.name}](mention://${action.assignee_type}/${target.id}) ` : ''
      return createComment(call, params['id'] ?? '', { content: mention + action.prompt })
    })
  }),
]
