import { useSyncExternalStore } from 'react'

type Converter = typeof import('pinyin-pro').pinyin

const CHINESE = /[\u4e00-\u9fff]/

// The table of readings is large, and most people never type one: it is loaded when a Chinese name is first searched.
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

/** Lists are searched again with every key, so a name is read once. */
const readings = new Map<string, string[]>()
const KEPT_READINGS = 20_000

/** How each Chinese character of a name is read, without tones, and with v for ü. */
function syllablesOf(name: string, convert: Converter): string[] {
  let syllables = readings.get(name)
  if (syllables) return syllables
  syllables = convert(name, { toneType: 'none', type: 'array', nonZh: 'removed', v: true })
  if (readings.size >= KEPT_READINGS) readings.clear()
  readings.set(name, syllables)
  return syllables
}

/** Whether the letters are whole or begun syllables in a row, from any character on: "renwk" and "kanb" find 任务看板. */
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

/** Finds Chinese names by how they are read: in full, by first letters, or a mix. False until the readings have arrived. */
export function matchesPinyin(name: string, query: string): boolean {
  if (query === '') return true
  if (!CHINESE.test(name)) return false
  if (!converter) {
    loadPinyin().catch(() => {}) // Names are then found as they are written.
    return false
  }
  const syllables = syllablesOf(name, converter)
  // As input methods part syllables.
  const letters = query.toLowerCase().replaceAll(/[\s']/g, '')
  return letters !== '' && hybridMatch(syllables, letters)
}

export type NameMatch = (name: string, query: string) => boolean

function createNameMatch(): NameMatch {
  return (name, query) => {
    const typed = query.trim().toLowerCase()
    return name.toLowerCase().includes(typed) || matchesPinyin(name, typed)
  }
}
let nameMatch = createNameMatch()

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Whether a name contains what somebody typed, as it is written or read. Another function once readings can tell more. */
export const useNameMatch = (): NameMatch => useSyncExternalStore(subscribe, () => nameMatch)
