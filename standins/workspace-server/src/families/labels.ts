import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { colour, initially, oneOf, optional, text } from '../engine/fields.ts'
import type { Stored } from '../engine/records.ts'
import { forMembers } from '../engine/routes.ts'
import { table } from '../engine/table.ts'
import { remove } from '../engine/write.ts'

export type Label = WorkspaceLabel & Stored

export const labels = table<Label>({
  kind: 'label',
  path: '/api/labels',
  list: 'labels',
  fields: {
    name: text(1, 64),
    color: colour,
    description: optional(text(0, 500)),
    resource_type: initially('issue', oneOf('issue', 'skill')),
  },
  unique: ['name', 'resource_type'],
  filters: ['resource_type'],
  order: 'name',
  event: 'label',
  only: ['list', 'get', 'create', 'patch'],
  show: ({ store }, label) => ({
    ...label,
    usage_count:
      store.db.get<{ used: number }>(
        `SELECT (SELECT count(*) FROM issue_labels WHERE label_id = ?1)
           + (SELECT count(*) FROM links WHERE kind = 'skill_label' AND to_id = ?1) AS used`,
        [label.id],
      )?.used ?? 0,
  }),
})

export const labelRoutes = [
  ...labels.routes,
  forMembers('DELETE /api/labels/:id', (call) => {
    const { store, workspace } = call
    return store.commit(() => {
      const { id } = remove(call, labels, call.params['id'] ?? '', {
        workspaceId: workspace.id,
        announce: (held) => [{ type: 'label:deleted', payload: { label_id: held.id } }],
      })
      store.db.run('DELETE FROM issue_labels WHERE label_id = ?', [id])
    })
  }),
]
