import type { Tab } from '../store/tab-types.ts'

export interface StripSnapshot {
  slug: string | null
  ids: ReadonlySet<string>
}

/** The tabs that came since. A first look, or one at another workspace, finds none: nothing moved there. */
export function getAddedTabIds(before: StripSnapshot | null, slug: string | null, tabs: readonly Tab[]): string[] {
  if (!before || before.slug !== slug) return []
  return tabs.flatMap(({ id }) => (before.ids.has(id) ? [] : id))
}

/** A tab as the strip draws it. */
export interface StripEntry {
  tab: Tab
  /** It came while the strip was there. */
  isNew: boolean
  /** It is closed, and folds up in its place. */
  isLeaving: boolean
}

export const entriesOf = (tabs: readonly Tab[]): StripEntry[] =>
  tabs.map((tab) => ({ tab, isNew: false, isLeaving: false }))

/** Takes over a changed list; what is gone from it stays behind its neighbour until it has folded up. */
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
