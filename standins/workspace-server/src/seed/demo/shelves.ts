/*
 * Creates the catalogue rows that other demonstration data refers to, and returns their new ids
 * under stable keys. Labels, projects and properties all go through one helper that inserts a row
 * for each catalogue entry and collects the ids. Option ids are gathered on the side while the
 * properties are created. Guests are given their projects last, since that needs the project ids.
 */
import type { Call } from '../../engine/call.ts'
import { memberships } from '../../engine/people.ts'
import { insert } from '../../engine/write.ts'
import { labels as labelTable } from '../../families/labels.ts'
import { type Status, statuses } from '../../families/statuses.ts'
import { type Property, properties as propertyTable } from '../../issues/properties.ts'
import { addMembers, projects as projectTable, setProjectsOf, type StoredProject } from '../../projects/projects.ts'
import type { Cast } from './cast.ts'
import { type LabelKey, labels, type ProjectKey, projects, properties, type PropertyKey } from './catalog.ts'

/** The ids of labels, projects, properties and their options, by the keys that the demonstration data uses. */
export interface Shelves {
  labels: Record<LabelKey, string>
  projects: Record<ProjectKey, string>
  properties: Record<PropertyKey, string>
  /**
   * Gives the id of an option, or the key itself if that property has no such option.
   */
  option: (property: PropertyKey, key: string) => string
}

/**
 * Counts in UTC and keeps just the date: 3 days from 30 January is 2 February. A time that can't
 * be parsed throws a RangeError.
 */
const dayFrom = (now: string, days: number) => new Date(Date.parse(now) + days * 86_400_000).toISOString().slice(0, 10)

/**
 * Calls create once for each entry and keeps its id under the same key, so the result has exactly
 * the keys of the input.
 */
function idsOf<Key extends string, Value>(of: Record<Key, Value>, create: (value: Value, key: Key) => string) {
  const entries = Object.entries(of) as [Key, Value][]
  return Object.fromEntries(entries.map(([key, value]) => [key, create(value, key)])) as Record<Key, string>
}

export function putUpShelves(call: Call, cast: Cast, today: string): Shelves {
  const { store, workspace } = call
  const place = { workspace_id: workspace.id }
  insert<Status>(call, statuses, {
    ...place,
    key: 'waiting_for_customer',
    name: 'Waiting for customer',
    description: 'We asked, they have not answered yet.',
    category: 'started',
    color: '#f97316',
    icon: 'half',
    is_system: false,
    position: 6,
  })
  // Filled as a side effect while the properties are created below, under keys of the form
  // property.choice. The joined key keeps equal choices of two properties apart.
  const options = new Map<string, string>()
  const shelves: Shelves = {
    labels: idsOf(
      labels,
      (color, name) => insert(call, labelTable, { ...place, name, color, resource_type: 'issue' }).id,
    ),
    projects: idsOf<ProjectKey, (typeof projects)[ProjectKey]>(projects, (project) => {
      // Catalogue entries don't all have the same fields, so the optional ones are tested with
      // 'in' before they are read. A project without a visibility is open to the workspace.
      const { lead, ...fields } = project
      const stored = insert<StoredProject>(call, projectTable, {
        ...place,
        title: fields.title,
        icon: fields.icon,
        status: fields.status,
        description: fields.description,
        priority: 'none',
        lead_type: 'member',
        lead_id: cast.actor(lead).id,
        visibility: 'visibility' in fields ? fields.visibility : 'workspace',
        ...('due' in fields && { due_date: dayFrom(today, fields.due) }),
        ...('archived' in fields && { archived_at: today }),
      })
      addMembers(call, stored, [cast.actor(lead).id, call.userId])
      return stored.id
    }),
    properties: idsOf<PropertyKey, (typeof properties)[PropertyKey]>(properties, (property, key) => {
      // Properties without choices still get a config, with an empty list of options.
      const choices = 'options' in property ? Object.entries<readonly [string, string]>(property.options) : []
      return insert<Property>(call, propertyTable, {
        ...place,
        name: property.name,
        type: property.type,
        ...('icon' in property && { icon: property.icon }),
        config: {
          options: choices.map(([choice, [name, color]]) => {
            // Options live inside the config and aren't rows of their own, so their ids are made
            // here and noted for the lookup.
            const id = store.newId()
            options.set(`${key}.${choice}`, id)
            return { id, name, color }
          }),
        },
      }).id
    }),
    option: (property, key) => options.get(`${property}.${key}`) ?? key,
  }
  // Guests see only the projects that are shared with them.
  for (const guest of memberships.list(store, { workspaceId: workspace.id }).filter(({ role }) => role === 'guest'))
    setProjectsOf(call, guest.owner_id, [shelves.projects.mobile, shelves.projects.offline])
  return shelves
}
