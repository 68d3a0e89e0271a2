import type { WorkspaceCall } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { inWorkspace } from '../engine/routes.ts'
import { tell } from '../engine/write.ts'
import { agents } from './agents.ts'
import { labels } from './labels.ts'

const agentOf = ({ store, workspace, params }: WorkspaceCall) => {
  const agent = agents.find(store, params['id'] ?? '')
  return agent?.workspace_id === workspace.id ? agent : gone('agent')
}

function labelsOf({ store }: WorkspaceCall, id: string) {
  const ids = store.db.all<{ to_id: string }>(`SELECT to_id FROM links WHERE kind = 'agent_label' AND from_id = ?`, [
    id,
  ])
  return {
    labels: ids
      .flatMap(({ to_id }) => labels.find(store, to_id) ?? [])
      .toSorted((one, other) => one.name.localeCompare(other.name)),
  }
}

function attach(call: WorkspaceCall, labelId: string, on: boolean) {
  const { store, workspace } = call
  const { id } = agentOf(call)
  if (on && labels.find(store, labelId)?.workspace_id !== workspace.id)
    refuse(422, 'This label does not exist any more.', { code: 'unknown_label' })
  return store.commit(() => {
    if (on)
      store.db.run(`INSERT OR IGNORE INTO links (kind, from_id, to_id, created_at) VALUES ('agent_label', ?, ?, ?)`, [
        id,
        labelId,
        store.now(),
      ])
    else store.db.run(`DELETE FROM links WHERE kind = 'agent_label' AND from_id = ? AND to_id = ?`, [id, labelId])
    tell(call, [{ type: 'agent:updated', payload: { agent_id: id } }])
    return labelsOf(call, id)
  })
}

/** Agents have labels as issues do. Skills get theirs with the skills themselves. */
export const resourceLabelRoutes = [
  inWorkspace('GET /api/agents/:id/labels', (call) => labelsOf(call, agentOf(call).id), 'member'),
  inWorkspace(
    'POST /api/agents/:id/labels',
    (call) => attach(call, readFields({ label_id: text(1) }, call.body, true)['label_id'] as string, true),
    'member',
  ),
  inWorkspace(
    'DELETE /api/agents/:id/labels/:labelId',
    (call) => attach(call, call.params['labelId'] ?? '', false),
    'member',
  ),
]
