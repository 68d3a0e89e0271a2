import { create } from 'zustand'
import { isRecord, recordOf } from '../../lib/is-record.ts'
import { omit } from '../../lib/omit.ts'
import { ownValue } from '../../lib/own-value.ts'
import { jsonStorage } from '../../platform/json-storage.ts'
import { defaultStorage } from '../../platform/storage.ts'
import { findBuiltInTheme } from '../themes/built-in-themes.ts'
import { parseStoredTheme } from '../themes/parse-theme.ts'
import type { ThemeReadResult, ThemeRecord } from '../themes/theme-record.ts'

export const INSTALLED_THEMES_STORAGE_KEY = 'quorvel_installed_themes'
const MOST_THEMES = 20

/** Themes that are in neither map were imported from a file. */
export interface InstalledThemes {
  /** Oldest first. */
  themes: readonly ThemeRecord[]
  /** By theme id: the entry in the themes folder that the theme was read from. */
  folders: Readonly<Record<string, string>>
  /** By theme id: the installed release of a theme from the store. */
  fromStore: Readonly<Record<string, string>>
}

export interface ThemeFolderResult {
  /** The name of the entry in the themes folder. */
  folder: string
  result: ThemeReadResult
}

/** If the storage is full, the action throws and changes nothing. */
export interface InstalledThemesState extends InstalledThemes {
  install: (theme: ThemeRecord) => void
  installFromStore: (theme: ThemeRecord, version: string) => void
  uninstall: (id: string) => void
  /** Replaces the themes of the themes folder with its current contents. */
  syncFolder: (entries: readonly ThemeFolderResult[]) => void
}

const textsFor = (value: unknown, isKept: (id: string) => boolean): Record<string, string> =>
  Object.fromEntries(
    Object.entries(recordOf(value)).filter(
      (entry): entry is [string, string] => typeof entry[1] === 'string' && isKept(entry[0]),
    ),
  )

/** Validates stored themes again, because the rules may have become stricter. */
export function revalidate(value: unknown): InstalledThemes {
  const stored = recordOf(value)
  const kept = new Map<string, ThemeRecord>()
  for (const candidate of (Array.isArray(stored['themes']) ? stored['themes'] : []).slice(0, MOST_THEMES)) {
    const read = parseStoredTheme(candidate)
    if (read.ok && !kept.has(read.theme.id)) kept.set(read.theme.id, read.theme)
  }
  const folders = textsFor(stored['folders'], (id) => kept.has(id))
  return {
    themes: [...kept.values()],
    folders,
    fromStore: textsFor(stored['fromStore'], (id) => kept.has(id) && !Object.hasOwn(folders, id)),
  }
}

const withTheme = ({ themes, folders, fromStore }: InstalledThemes, theme: ThemeRecord): InstalledThemes => ({
  themes: [...themes.filter(({ id }) => id !== theme.id), theme].slice(-MOST_THEMES),
  folders: omit(folders, [theme.id]),
  fromStore: omit(fromStore, [theme.id]),
})

function withFolder(current: InstalledThemes, entries: readonly ThemeFolderResult[]): InstalledThemes {
  const themesFromFolder = new Map<string, { theme: ThemeRecord; folder: string }>()
  for (const { folder, result } of entries) {
    // If an entry has become invalid, its last valid theme is kept.
    const theme = result.ok ? result.theme : current.themes.find(({ id }) => ownValue(current.folders, id) === folder)
    if (theme && !themesFromFolder.has(theme.id) && !findBuiltInTheme(theme.id))
      themesFromFolder.set(theme.id, { theme, folder })
  }
  const others = current.themes.filter(({ id }) => !Object.hasOwn(current.folders, id) && !themesFromFolder.has(id))
  const themes = [...others, ...[...themesFromFolder.values()].map(({ theme }) => theme)].slice(-MOST_THEMES)
  return {
    themes,
    folders: Object.fromEntries(
      themes.flatMap(({ id }) => {
        const folder = themesFromFolder.get(id)?.folder
        return folder === undefined ? [] : [[id, folder]]
      }),
    ),
    fromStore: textsFor(
      current.fromStore,
      (id) => !themesFromFolder.has(id) && themes.some((theme) => theme.id === id),
    ),
  }
}

function load(): InstalledThemes {
  const stored = jsonStorage(defaultStorage).getItem(INSTALLED_THEMES_STORAGE_KEY)
  return revalidate(isRecord(stored) ? stored['state'] : undefined)
}

const textOf = ({ themes, folders, fromStore }: InstalledThemes) =>
  JSON.stringify({ state: { themes, folders, fromStore }, version: 0 })

/** Themes installed on this device, shared by all windows. */
export const useInstalledThemesStore = create<InstalledThemesState>()((set, get) => {
  const save = (next: InstalledThemes) => {
    defaultStorage.setItem(INSTALLED_THEMES_STORAGE_KEY, textOf(next))
    set(next)
  }
  return {
    ...load(),
    install: (theme) => save(withTheme(get(), theme)),
    installFromStore: (theme, version) => {
      const next = withTheme(get(), theme)
      save({ ...next, fromStore: { ...next.fromStore, [theme.id]: version } })
    },
    uninstall: (id) => {
      const { themes, folders, fromStore } = get()
      save({
        themes: themes.filter((theme) => theme.id !== id),
        folders: omit(folders, [id]),
        fromStore: omit(fromStore, [id]),
      })
    },
    syncFolder: (entries) => {
      const next = withFolder(get(), entries)
      // Every window reads the folder when it opens. Unchanged themes must not trigger a restyle.
      if (textOf(next) !== textOf(get())) save(next)
    },
  }
})

if (typeof window !== 'undefined')
  window.addEventListener('storage', ({ key }) => {
    if (key === INSTALLED_THEMES_STORAGE_KEY) useInstalledThemesStore.setState(load())
  })

export const findTheme = (id: string): ThemeRecord | undefined =>
  findBuiltInTheme(id) ?? useInstalledThemesStore.getState().themes.find((theme) => theme.id === id)
