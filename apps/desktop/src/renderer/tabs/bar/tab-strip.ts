import type { Tab } from '../store/tab-types.ts'

export interface StripSnapshot {
  slug: string | null
  ids: ReadonlySet<string>
}

/** Returns the tabs added since the last snapshot. Empty on the first call and after a change of workspace. */
export function getAddedTabIds(before: StripSnapshot | null, slug: string | null, tabs: readonly Tab[]): string[] {
  if (!before || before.slug !== slug) return []
  return tabs.flatMap(({ id }) => (before.ids.has(id) ? [] : id))
}

/** A tab as the strip renders it. */
export interface StripEntry {
  tab: Tab
  /** The tab was added while the strip was visible. */
  isNew: boolean
  /** The tab is closed, and stays in the list until its closing animation has ended. */
  isLeaving: boolean
}

export const entriesOf = (tabs: readonly Tab[]): StripEntry[] =>
  tabs.map((tab) => ({ tab, isNew: false, isLeaving: false }))

/** Applies a changed tab list. Closed tabs stay behind their former neighbour until their animation has ended. */
export function updateEntries(before: readonly StripEntry[], tabs: readonly Tab[]): StripEntry[] {
  const known = new Map(before.map((entry) => [entry.tab.id, entry]))
  const entries = tabs.map((tab) => ({ tab, isNew: known.get(tab.id)?.isNew ?? true, isLeaving: false }))
  const present = new Set(tabs.map(({ id }) => id))
  for (const [index, entry] of before.entries()) {
    if (present.has(entry.tab.id)) continue
    const neighbour = before[index - 1]?.tab.id
    entries.splice(entries.findIndex(({ tab }) => tab.id === neighbour) + 1, 0, { ...entry, isLeaving: true })
  }
  return entries
}
