/** What a speech model can be told to listen for. "auto" has it find out. */
export const VOICE_LANGUAGES = ['auto', 'zh', 'en', 'ja', 'ko', 'yue'] as const
export type VoiceLanguage = (typeof VOICE_LANGUAGES)[number]

export const isVoiceLanguage = (value: unknown): value is VoiceLanguage =>
  (VOICE_LANGUAGES as readonly unknown[]).includes(value)

/** Of every recording that is transcribed. */
export const VOICE_SAMPLE_RATE = 16_000
