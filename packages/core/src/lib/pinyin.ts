import { useSyncExternalStore } from 'react'

type Converter = typeof import('pinyin-pro').pinyin

const CHINESE = /[\u4e00-\u9fff]/

// The pinyin table is large and rarely needed, so it loads when a Chinese name is first searched.
let converter: Converter | undefined
let loading: Promise<void> | undefined
const listeners = new Set<() => void>()

export function loadPinyin(): Promise<void> {
  loading ??= import('pinyin-pro').then(
    ({ pinyin }) => {
      converter = pinyin
      nameMatch = createNameMatch()
      for (const listener of listeners) listener()
    },
    (error: unknown) => {
      loading = undefined
      throw error
    },
  )
  return loading
}

/** The syllables of each name. They are cached, because a list is searched again with every keystroke. */
const readings = new Map<string, string[]>()
const KEPT_READINGS = 20_000

/** The pinyin of each Chinese character in a name, without tones and with v for ü. */
function syllablesOf(name: string, convert: Converter): string[] {
  let syllables = readings.get(name)
  if (syllables) return syllables
  syllables = convert(name, { toneType: 'none', type: 'array', nonZh: 'removed', v: true })
  if (readings.size >= KEPT_READINGS) readings.clear()
  readings.set(name, syllables)
  return syllables
}

/**
 * Whether the letters match consecutive syllables or their beginnings, from any character on: "renwk" and "kanb" find
 * 任务看板.
 */
function hybridMatch(syllables: string[], query: string): boolean {
  let ends = new Set<number>()
  for (const syllable of syllables) {
    const next = new Set<number>()
    for (const start of [0, ...ends])
      for (let length = 1; length <= syllable.length && query[start + length - 1] === syllable[length - 1]; length++)
        next.add(start + length)
    if (next.has(query.length)) return true
    ends = next
  }
  return false
}

/** Matches Chinese names by pinyin: full syllables, first letters, or a mix. False until the table has loaded. */
export function matchesPinyin(name: string, query: string): boolean {
  if (query === '') return true
  if (!CHINESE.test(name)) return false
  if (!converter) {
    loadPinyin().catch(() => {}) // names are then only found as written
    return false
  }
  const syllables = syllablesOf(name, converter)
  // Input methods insert spaces and apostrophes between syllables.
  const letters = query.toLowerCase().replaceAll(/[\s']/g, '')
  return letters !== '' && hybridMatch(syllables, letters)
}

export type NameMatch = (name: string, query: string) => boolean

/** Whether a name contains the query or matches it by pinyin. In components, use `useNameMatch` instead. */
export function matchesName(name: string, query: string): boolean {
  const typed = query.trim().toLowerCase()
  return name.toLowerCase().includes(typed) || matchesPinyin(name, typed)
}

const createNameMatch = (): NameMatch => (name, query) => matchesName(name, query)
let nameMatch = createNameMatch()

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Returns a function like `matchesName`. It changes once the pinyin table has loaded, so that lists are filtered again. */
export const useNameMatch = (): NameMatch => useSyncExternalStore(subscribe, () => nameMatch)
