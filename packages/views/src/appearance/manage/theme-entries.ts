import type { StoreTheme } from '@quorvel/core/api/endpoints/theme-store.ts'
import type { InstalledThemes } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'

/** A theme in the list: either one from the theme store, or an installed one that the store doesn't have. */
export type ThemeEntry = { key: string; name: string; author: string; installed: boolean } & (
  | { kind: 'local'; theme: ThemeRecord }
  | { kind: 'store'; theme: StoreTheme }
)

export function listThemeEntries(
  { themes, fromStore }: Pick<InstalledThemes, 'themes' | 'fromStore'>,
  listed: readonly StoreTheme[],
  labelOf: (theme: ThemeRecord) => string,
): ThemeEntry[] {
  const remaining = new Map(listed.map((theme) => [theme.id, theme]))
  const onDevice = themes.map((theme): ThemeEntry => {
    const offered = Object.hasOwn(fromStore, theme.id) ? remaining.get(theme.id) : undefined
    if (!offered)
      return { kind: 'local', key: theme.id, name: labelOf(theme), author: theme.author ?? '', installed: true, theme }
    remaining.delete(theme.id)
    return { kind: 'store', key: theme.id, name: offered.name, author: offered.author, installed: true, theme: offered }
  })
  const taken = new Set(onDevice.map(({ key }) => key))
  const others = [...remaining.values()].map((theme): ThemeEntry => {
    const key = taken.has(theme.id) ? `store:${theme.id}` : theme.id
    return { kind: 'store', key, name: theme.name, author: theme.author, installed: false, theme }
  })
  return [...onDevice, ...others]
}

const downloadsOf = (entry: ThemeEntry) => (entry.kind === 'store' ? entry.theme.downloads : 0)

/**
 * Sorts themes by their number of downloads. `positions` stores the original order of themes with the same number, so
 * that a theme keeps its position when it is installed.
 */
export function sortThemeEntries(entries: readonly ThemeEntry[], positions: Map<string, number>): ThemeEntry[] {
  for (const { key } of entries) if (!positions.has(key)) positions.set(key, positions.size)
  return entries.toSorted((a, b) => downloadsOf(b) - downloadsOf(a) || positions.get(a.key)! - positions.get(b.key)!)
}

export function filterThemeEntries(entries: readonly ThemeEntry[], search: string, installedOnly: boolean) {
  const wanted = search.trim().toLowerCase()
  return entries.filter(
    ({ name, author, installed }) =>
      (installed || !installedOnly) && [name, author].some((text) => text.toLowerCase().includes(wanted)),
  )
}
