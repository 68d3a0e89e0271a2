import { recordOf } from '../lib/is-record.ts'
import { createDeviceStore } from '../platform/device-store.ts'
import { isVoiceLanguage, type VoiceLanguage } from './dictation-languages.ts'

/**
 * How the microphone button works. "auto": a tap starts dictation until the next tap, and holding the button dictates
 * until it is released.
 */
const ACTIVATIONS = ['auto', 'toggle', 'hold'] as const
export type VoiceActivation = (typeof ACTIVATIONS)[number]

/** How long recordings are kept. */
export const VOICE_HISTORY_RETENTIONS = ['off', 'days_7', 'days_30', 'days_90', 'forever'] as const
export type VoiceHistoryRetention = (typeof VOICE_HISTORY_RETENTIONS)[number]

const DAYS: Record<VoiceHistoryRetention, number | null> = {
  off: 0,
  days_7: 7,
  days_30: 30,
  days_90: 90,
  forever: null,
}
/** Returns for how many days recordings are kept. Null means until the storage limit is reached. */
export const voiceHistoryDays = (choice: VoiceHistoryRetention): number | null => DAYS[choice]

export interface VoiceSettings {
  enabled: boolean
  activation: VoiceActivation
  language: VoiceLanguage
  /** The id of the microphone. Null means the system's default. */
  deviceId: string | null
  removeFillers: boolean
  vocabulary: string[]
  /** The id of the speech model. Null means any installed model. */
  modelId: string | null
  keepHistory: VoiceHistoryRetention
}

export const DEFAULT_VOICE_SETTINGS: VoiceSettings = {
  enabled: true,
  activation: 'auto',
  language: 'auto',
  deviceId: null,
  removeFillers: true,
  vocabulary: [],
  modelId: null,
  keepHistory: 'days_30',
}

export const MOST_WORDS = 40
const LONGEST_WORD = 40

export function normalizeVocabulary(words: readonly string[]): string[] {
  const taken = new Map<string, string>()
  for (const word of words) {
    if (taken.size === MOST_WORDS) break
    const cut = word.trim().slice(0, LONGEST_WORD)
    if (cut !== '' && !taken.has(cut.toLowerCase())) taken.set(cut.toLowerCase(), cut)
  }
  return [...taken.values()]
}

const oneOf = <Value>(values: readonly Value[], value: unknown, otherwise: Value): Value =>
  values.includes(value as Value) ? (value as Value) : otherwise
const idOrNull = (value: unknown) => (typeof value === 'string' && value !== '' ? value : null)

/** Keeps the valid fields of stored settings, which may come from another version. */
export function sanitizeVoiceSettings(value: unknown): VoiceSettings {
  const stored = recordOf(value)
  const { enabled, removeFillers, language, vocabulary } = stored
  const usual = DEFAULT_VOICE_SETTINGS
  return {
    enabled: typeof enabled === 'boolean' ? enabled : usual.enabled,
    activation: oneOf(ACTIVATIONS, stored['activation'], usual.activation),
    language: isVoiceLanguage(language) ? language : usual.language,
    deviceId: idOrNull(stored['deviceId']),
    removeFillers: typeof removeFillers === 'boolean' ? removeFillers : usual.removeFillers,
    vocabulary: normalizeVocabulary(
      Array.isArray(vocabulary) ? vocabulary.filter((word): word is string => typeof word === 'string') : [],
    ),
    modelId: idOrNull(stored['modelId']),
    keepHistory: oneOf(VOICE_HISTORY_RETENTIONS, stored['keepHistory'], usual.keepHistory),
  }
}

interface VoiceSettingsStore extends VoiceSettings {
  update: (patch: Partial<VoiceSettings>) => void
  addWord: (word: string) => void
  removeWord: (word: string) => void
}

const settingsOf = (state: VoiceSettingsStore): VoiceSettings => sanitizeVoiceSettings(state)

/** The dictation settings of this device. */
export const useVoiceSettingsStore = createDeviceStore<VoiceSettingsStore, VoiceSettings>(
  (set) => ({
    ...DEFAULT_VOICE_SETTINGS,
    update: (patch) => set(patch),
    addWord: (word) => set(({ vocabulary }) => ({ vocabulary: normalizeVocabulary([...vocabulary, word]) })),
    removeWord: (word) => set(({ vocabulary }) => ({ vocabulary: vocabulary.filter((held) => held !== word) })),
  }),
  {
    name: 'quorvel_voice',
    partialize: settingsOf,
    merge: (stored, current) => ({ ...current, ...sanitizeVoiceSettings(stored) }),
  },
)
