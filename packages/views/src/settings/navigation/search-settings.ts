export interface SettingsSearchEntry {
  tab: string
  anchor?: string
  integration?: string
  title: string
  description?: string
}

export interface SettingsSearchResult extends SettingsSearchEntry {
  /** The description, from where it matches. */
  snippet?: string
}

/** Entries with the same place are one result. */
export const placeOf = ({ tab, anchor = '', integration = '' }: SettingsSearchEntry): string =>
  [tab, anchor, integration].join('#')

export const normalizeSettingsQuery = (query: string): string => query.trim().toLocaleLowerCase()

/** How much of a description stands before its match. */
const LEAD = 24

/** A description is cut to one line, so a match far inside it is brought forward. */
function descriptionSnippet(description: string, matchAt: number): string {
  if (matchAt <= LEAD) return description
  const from = matchAt - LEAD
  const word = description.indexOf(' ', from)
  return `…${description.slice(word >= 0 && word < matchAt ? word + 1 : from)}`
}

/** Matches in titles come first; each group keeps the order of the entries. */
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
