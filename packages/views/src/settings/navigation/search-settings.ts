export interface SettingsSearchEntry {
  tab: string
  anchor?: string
  integration?: string
  title: string
  description?: string
}

export interface SettingsSearchResult extends SettingsSearchEntry {
  /** The part of the description that contains the match. */
  snippet?: string
}

/** Returns a key for the place that an entry leads to. Entries with the same key are combined into one result. */
export const placeOf = ({ tab, anchor = '', integration = '' }: SettingsSearchEntry): string =>
  [tab, anchor, integration].join('#')

export const normalizeSettingsQuery = (query: string): string => query.trim().toLocaleLowerCase()

/** The number of characters shown before a match in a description. */
const LEAD = 24

/** Results show only one line of the description. Cuts off its start if the match would otherwise be out of view. */
function descriptionSnippet(description: string, matchAt: number): string {
  if (matchAt <= LEAD) return description
  const from = matchAt - LEAD
  const word = description.indexOf(' ', from)
  return `…${description.slice(word >= 0 && word < matchAt ? word + 1 : from)}`
}

/** Returns the matching entries: first those that match in the title, then the others, each in their original order. */
export function searchSettings(entries: readonly SettingsSearchEntry[], query: string): SettingsSearchResult[] {
  const wanted = normalizeSettingsQuery(query)
  if (wanted === '') return []
  const taken = new Set<string>()
  const [byTitle, byDescription]: [SettingsSearchResult[], SettingsSearchResult[]] = [[], []]
  for (const entry of entries) {
    const { title, description } = entry
    const isInTitle = title.toLocaleLowerCase().includes(wanted)
    const matchAt = description?.toLocaleLowerCase().indexOf(wanted) ?? -1
    if (taken.has(placeOf(entry)) || (!isInTitle && matchAt < 0)) continue
    taken.add(placeOf(entry))
    const snippet = description && (matchAt < 0 ? description : descriptionSnippet(description, matchAt))
    ;(isInTitle ? byTitle : byDescription).push({ ...entry, ...(snippet && { snippet }) })
  }
  return [...byTitle, ...byDescription]
}
