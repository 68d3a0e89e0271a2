import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Store } from '@quorvel/workspace-server/engine/store.ts'
import { places } from '../../scripts/places.mjs'

/** The id in a path if the workspace has no record of that kind. */
export const unknownId = 'unknown'

/**
 * Returns the paths of all pages in the route table, with ids of records from the workspace. A page without a
 * matching record gets an unknown id and must show "not found".
 */
export function screenPaths(store: Store, workspace: { id: string; slug: string; issue_prefix: string }): string[] {
  const table = readFileSync(join(places.root, 'apps/desktop/src/renderer/routes.tsx'), 'utf8')
  const routes = [...table.matchAll(/\bpage\('([^']+)'/g)].map(([, path]) => path!)
  if (routes.length === 0) throw new Error("There are no lines like page('issues', …) in routes.tsx any more")

  const recordOf = (kind: string): string | undefined =>
    store.db.get<{ id: string }>(
      `SELECT id FROM records WHERE (kind = ? OR kind LIKE '%\\_' || ? ESCAPE '\\') AND workspace_id = ? AND archived_at IS NULL ORDER BY kind <> ?, created_at`,
      [kind, kind, workspace.id, kind],
    )?.id
  // An issue's page replaces an id in its address by the number.
  const issueNumber = () => {
    const issue = store.db.get<{ number: number }>('SELECT number FROM issues WHERE workspace_id = ? ORDER BY number', [
      workspace.id,
    ])
    return issue && `${workspace.issue_prefix}-${issue.number}`
  }
  // The path of a member contains the user's id.
  const memberId = () =>
    store.db.get<{ id: string }>("SELECT owner_id AS id FROM records WHERE kind = 'member' AND workspace_id = ?", [
      workspace.id,
    ])?.id
  const idFor = (parameter: string, before: string): string => {
    // No conversation with the agent builder exists, and a chat must not be used instead.
    if (before === 'ai') return unknownId
    // ":agentId" contains the kind of record. For ":id" it is the previous segment.
    const kind = /^(\w+)Id$/.exec(parameter)?.[1] ?? before.replace(/s$/, '')
    const id = kind === 'member' ? memberId() : kind === 'issue' ? issueNumber() : recordOf(kind)
    return id ?? unknownId
  }
  return routes.map((route) => {
    const segments = route.split('/')
    const filled = segments.map((segment, at) =>
      segment.startsWith(':') ? idFor(segment.slice(1), segments[at - 1] ?? '') : segment,
    )
    return `/${workspace.slug}/${filled.join('/')}`
  })
}

/** Returns all translation keys. If one is visible on a page, its text is missing. */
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
