import { atLeast } from '../engine/call.ts'
import { initially, oneOf, optional, record, text } from '../engine/fields.ts'
import { table } from '../engine/table.ts'
import type { Property } from '../issues/properties.ts'

const types = [
  'text',
  'number',
  'select',
  'multi_select',
  'date',
  'checkbox',
  'url',
  'actor',
  'multi_actor',
  'multi_text',
  'multi_url',
]

const described = table<Property>({
  kind: 'property',
  path: '/api/properties',
  list: 'properties',
  fields: {
    name: text(1, 60),
    description: optional(text(0, 500)),
    icon: optional(text(0, 60)),
    type: oneOf(...types),
    config: initially({ options: [] }, record),
  },
  unique: ['name'],
  write: (call) => atLeast(call, 'admin'),
  event: 'property:changed',
  only: ['list', 'create', 'patch', 'archive', 'restore'],
  // New options come without an id.
  prepare: ({ store }, next) => ({
    config: {
      ...next.config,
      options: (next.config.options ?? []).map((option) => ({ ...option, id: option.id || store.newId() })),
    },
  }),
  show({ store, query }, property) {
    const path = `$.${JSON.stringify(property.id)}`
    const used = () =>
      store.db.get<{ used: number }>(
        'SELECT count(*) AS used FROM issues WHERE workspace_id = ? AND json_type(properties, ?) IS NOT NULL',
        [property.workspace_id, path],
      )?.used
    return {
      ...property,
      archived: property.archived_at !== undefined,
      usage_count: query.get('include_usage') === 'false' ? 0 : (used() ?? 0),
    }
  },
})

export const propertyRoutes = described.routes
