import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Store } from '@quorvel/workspace-server/engine/store.ts'
import { places } from '../../scripts/places.mjs'

/** Stands in an address where the workspace has no such record. */
export const unknownId = 'unknown'

/**
 * The address of every screen in the table of routes, with ids of records from the workspace. A screen whose record the workspace
 * lacks is visited with an unknown id, which must show a proper "not found".
 */
export function screenPaths(store: Store, workspace: { id: string; slug: string }): string[] {
  const table = readFileSync(join(places.root, 'apps/desktop/src/renderer/routes.tsx'), 'utf8')
  const routes = [...table.matchAll(/\bpage\('([^']+)'/g)].map(([, path]) => path!)
  if (routes.length === 0) throw new Error("There are no lines like page('issues', …) in routes.tsx any more")

  const recordOf = (kind: string): string | undefined =>
    kind === 'issue'
      ? store.db.get<{ id: string }>('SELECT id FROM issues WHERE workspace_id = ? ORDER BY number', [workspace.id])?.id
      : store.db.get<{ id: string }>(
          `SELECT id FROM records WHERE (kind = ? OR kind LIKE '%\\_' || ? ESCAPE '\\') AND workspace_id = ? AND archived_at IS NULL ORDER BY kind <> ?, created_at`,
          [kind, kind, workspace.id, kind],
        )?.id
  // A member's address holds the id of the person.
  const memberId = () =>
    store.db.get<{ id: string }>("SELECT owner_id AS id FROM records WHERE kind = 'member' AND workspace_id = ?", [
      workspace.id,
    ])?.id
  const idFor = (parameter: string, before: string): string => {
    // No conversation about a new agent is waiting, and a chat must not stand in for one.
    if (before === 'ai') return unknownId
    // ":agentId" names its kind of record, and ":id" that of the segment before it.
    const kind = /^(\w+)Id$/.exec(parameter)?.[1] ?? before.replace(/s$/, '')
    return (kind === 'member' ? memberId() : recordOf(kind)) ?? unknownId
  }
  return routes.map((route) => {
    const segments = route.split('/')
    const filled = segments.map((segment, at) =>
      segment.startsWith(':') ? idFor(segment.slice(1), segments[at - 1] ?? '') : segment,
    )
    return `/${workspace.slug}/${filled.join('/')}`
  })
}

/** All keys of texts. One that shows on a screen stands where a text is missing. */
export function textKeys(): string[] {
  const keys = new Set<string>()
  const collect = (texts: object, prefix: string) => {
    for (const [name, text] of Object.entries(texts))
      if (typeof text === 'object' && text) collect(text as object, `${prefix}${name}.`)
      else keys.add(prefix + name)
  }
  const folder = join(places.root, 'packages/core/src/locales/en')
  for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' }))
    if (file.endsWith('.json')) collect(JSON.parse(readFileSync(join(folder, file), 'utf8')) as object, '')
  return [...keys].filter((key) => key.includes('.'))
}
