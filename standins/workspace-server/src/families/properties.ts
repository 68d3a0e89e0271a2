/*
 * Serves the custom properties that a workspace defines for its issues, entirely through the
 * shared table. Before a write, `prepare` turns the client's `archived` flag into a time and gives
 * new options an id, and `check` limits how many properties are active. On the way out, `show`
 * turns the time back into a flag and adds how many issues use the property.
 */
import { atLeast } from '../engine/call.ts'
import { flag, initially, oneOf, optional, record, text } from '../engine/fields.ts'
import { refuse } from '../engine/refusal.ts'
import { table } from '../engine/table.ts'
import { properties, type Property } from '../issues/properties.ts'

const MOST_ACTIVE = 50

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
    archived: optional(flag),
  },
  unique: ['name'],
  write: (call) => atLeast(call, 'admin'),
  event: 'property:changed',
  only: ['list', 'create', 'patch', 'archive', 'restore'],
  // New options have no id yet.
  prepare: ({ store }, next) => ({
    // Clients send `archived`, which is stored as the time `archived_at`.
    archived: undefined,
    ...(next.archived !== undefined && { archived_at: next.archived ? store.now() : undefined }),
    config: {
      ...next.config,
      options: (next.config.options ?? []).map((option) => ({ ...option, id: option.id || store.newId() })),
    },
  }),
  check({ store, workspace }, next, held) {
    // The limit matters when a property becomes active, by being created or restored. Editing one
    // that is already active passes even in a full workspace.
    if (next.archived_at || (held && !held.archived_at)) return
    const active = properties
      .list(store, { workspaceId: workspace.id, archived: false })
      .filter(({ id }) => id !== next.id)
    // The property itself is not in the count. With 49 others it becomes the fiftieth, and with 50
    // others it is refused.
    if (active.length >= MOST_ACTIVE)
      refuse(409, `A workspace can have ${MOST_ACTIVE} properties. Archive one first.`, { code: 'too_many_properties' })
  },
  show({ store, query }, property) {
    // The id is quoted within the JSON path, so that one with a hyphen, such as `ab-1`, is read as
    // a single key.
    const path = `$.${JSON.stringify(property.id)}`
    // This is a function so that the query is skipped when the client asks for no usage.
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
