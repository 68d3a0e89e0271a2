import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { colour, initially, oneOf, optional, text } from '../engine/fields.ts'
import type { Stored } from '../engine/records.ts'
import { table } from '../engine/table.ts'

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

export const labelRoutes = labels.routes
