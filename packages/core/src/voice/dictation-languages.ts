/** The languages that a speech model can be set to. "auto" detects the language. */
export const VOICE_LANGUAGES = ['auto', 'zh', 'en', 'ja', 'ko', 'yue'] as const
export type VoiceLanguage = (typeof VOICE_LANGUAGES)[number]

export const isVoiceLanguage = (value: unknown): value is VoiceLanguage =>
  (VOICE_LANGUAGES as readonly unknown[]).includes(value)

/** The sample rate in Hz that speech models expect. All recordings are converted to it. */
export const VOICE_SAMPLE_RATE = 16_000
