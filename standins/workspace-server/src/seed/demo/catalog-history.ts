/*
 * Inserts one archived status, two properties and three quick actions straight into the tables of
 * the workspace that the call carries. The rows share the workspace id, and the archive times come
 * from the store's clock, so they follow the time that the caller has set. Nothing is returned,
 * and the cast must already hold Jonas and Atlas.
 */
import type { Call } from '../../engine/call.ts'
import { records } from '../../engine/records.ts'
import { insert } from '../../engine/write.ts'
import { type Status, statuses } from '../../families/statuses.ts'
import { type Property, properties } from '../../issues/properties.ts'
import type { Cast } from './cast.ts'

const countries = 'Norway Sweden Denmark Finland Estonia Latvia Lithuania Poland Germany Netherlands Belgium Ireland'
const colors = ['#ef4444', '#f97316', '#eab308', '#22c55e', '#14b8a6', '#3b82f6', '#6366f1', '#a855f7']

/** Adds archived and personal items, which the settings list as well. */
export function addCatalogHistory(call: Call, cast: Cast): void {
  const { store, workspace } = call
  const place = { workspace_id: workspace.id }
  const [jonas, atlas] = [cast.actor('jonas').id, cast.actor('atlas').id]

  insert<Status>(call, statuses, {
    ...place,
    key: 'waiting_for_parts',
    name: 'Waiting for parts',
    category: 'started',
    color: '#f97316',
    is_system: false,
    position: 9,
    archived_at: store.now(),
  })
  // The twelve countries outnumber the eight colours, so the remainder starts the colours again:
  // Germany, at index 8, gets 8 % 8 = 0 and shares its red with Norway.
  insert<Property>(call, properties, {
    ...place,
    name: 'Country',
    icon: 'globe',
    type: 'multi_select',
    config: {
      options: countries
        .split(' ')
        .map((name, at) => ({ id: store.newId(), name, color: colors[at % colors.length]! })),
    },
  })
  insert<Property>(call, properties, {
    ...place,
    name: 'Sprint',
    type: 'number',
    config: { options: [] },
    archived_at: store.now(),
  })
  const action = { ...place, assignee_type: 'agent', status: 'active', visibility: 'public' }
  // The fields are spread last and win over the shared defaults, which is how one action becomes
  // private and another archived. The old planner's assignee is a newly made id, so it belongs to
  // no agent of the cast.
  for (const fields of [
    { name: 'Draft my weekly mail', owner_id: call.userId, visibility: 'private', assignee_id: atlas, use_count: 12 },
    { name: 'Ask the old planner', owner_id: jonas, assignee_id: store.newId(), use_count: 3 },
    { name: 'Translate for the fair', owner_id: jonas, assignee_id: atlas, use_count: 41, status: 'archived' },
  ])
    insert(call, records('quick_action'), { ...action, prompt: `${fields.name}. Keep it short.`, ...fields })
}
