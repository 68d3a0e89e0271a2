/*
 * Lets agents and skills carry the labels of the workspace. Both kinds share the same functions,
 * and an entry in the list of resources supplies the path, the records and the name from which
 * link kinds and events are built. Attaching and detaching write a link, announce the changed
 * record and answer with its labels as they are now.
 */
import type { WorkspaceCall } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import type { Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import { tell } from '../engine/write.ts'
import { skills } from '../skills/skills.ts'
import { agents } from './agents.ts'
import { labels } from './labels.ts'

/** Records other than issues that can have labels. */
const resources = [
  { kind: 'agent', path: '/api/agents/:id/labels', records: agents },
  { kind: 'skill', path: '/api/skills/:id/labels', records: skills },
]
type Resource = (typeof resources)[number]

const idOf = (call: WorkspaceCall, { records }: Resource): string => findHere<Stored>(call, records).id

/**
 * The query sets no order, so the labels are sorted by name here. A link whose label can't be
 * found is skipped.
 */
function labelsOf(call: WorkspaceCall, resource: Resource) {
  const { store } = call
  const ids = store.db.all<{ to_id: string }>('SELECT to_id FROM links WHERE kind = ? AND from_id = ?', [
    `${resource.kind}_label`,
    idOf(call, resource),
  ])
  return {
    labels: ids
      .flatMap(({ to_id }) => labels.find(store, to_id) ?? [])
      .toSorted((one, other) => one.name.localeCompare(other.name)),
  }
}

function attach(call: WorkspaceCall, resource: Resource, labelId: string, on: boolean) {
  const { store, workspace } = call
  const id = idOf(call, resource)
  // The label must be in this workspace to be attached. Detaching skips this test, so a link can
  // be removed even after its label is gone.
  if (on && labels.find(store, labelId)?.workspace_id !== workspace.id)
    refuse(422, 'This label does not exist any more.', { code: 'unknown_label' })
  return store.commit(() => {
    // These three values identify the link in both statements. For an agent the kind is
    // `agent_label`, so links of agents and skills stay apart.
    const link = [`${resource.kind}_label`, id, labelId]
    if (on)
      store.db.run('INSERT OR IGNORE INTO links (kind, from_id, to_id, created_at) VALUES (?, ?, ?, ?)', [
        ...link,
        store.now(),
      ])
    else store.db.run('DELETE FROM links WHERE kind = ? AND from_id = ? AND to_id = ?', link)
    // For a skill this sends `skill:updated` with its id as `skill_id`.
    tell(call, [{ type: `${resource.kind}:updated`, payload: { [`${resource.kind}_id`]: id } }])
    return labelsOf(call, resource)
  })
}

export const resourceLabelRoutes = resources.flatMap((resource) => [
  forMembers(`GET ${resource.path}`, (call) => labelsOf(call, resource)),
  forMembers(`POST ${resource.path}`, (call) =>
    attach(call, resource, readFields({ label_id: text(1) }, call.body, true)['label_id'] as string, true),
  ),
  forMembers(`DELETE ${resource.path}/:labelId`, (call) => attach(call, resource, call.params['labelId'] ?? '', false)),
])
