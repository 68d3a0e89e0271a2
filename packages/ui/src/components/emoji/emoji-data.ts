import type { EmojiData, SkinTone } from 'frimousse'

type Tone = Exclude<SkinTone, 'none'>

interface SourceEmoji {
  emoji: string
  label: string
  tags?: string[]
  group?: number
  version: number
  hexcode: string
  skins?: { emoji: string; tone?: number | number[] }[]
}
interface SourceMessages {
  groups: { message: string; order: number }[]
  skinTones: { key: string; message: string }[]
}

/**
 * Loads the emoji names of a language. Each language is a separate file that is loaded when the picker first opens in
 * that language.
 */
const sources: Record<string, () => Promise<[{ default: unknown }, { default: unknown }]>> = {
  en: () => Promise.all([import('emojibase-data/en/data.json'), import('emojibase-data/en/messages.json')]),
  es: () => Promise.all([import('emojibase-data/es/data.json'), import('emojibase-data/es/messages.json')]),
  fr: () => Promise.all([import('emojibase-data/fr/data.json'), import('emojibase-data/fr/messages.json')]),
  ja: () => Promise.all([import('emojibase-data/ja/data.json'), import('emojibase-data/ja/messages.json')]),
  ko: () => Promise.all([import('emojibase-data/ko/data.json'), import('emojibase-data/ko/messages.json')]),
  ru: () => Promise.all([import('emojibase-data/ru/data.json'), import('emojibase-data/ru/messages.json')]),
  'zh-Hans': () => Promise.all([import('emojibase-data/zh/data.json'), import('emojibase-data/zh/messages.json')]),
  'zh-Hant': () =>
    Promise.all([import('emojibase-data/zh-hant/data.json'), import('emojibase-data/zh-hant/messages.json')]),
}

/** The data's group number for parts of other emojis, such as hair. */
const COMPONENTS = 2
const FLAGS = 9
const tones: Tone[] = ['light', 'medium-light', 'medium', 'medium-dark', 'dark']

export async function loadEmojiData(locale: string): Promise<EmojiData> {
  const [{ default: emojis }, { default: messages }] = (await (sources[locale] ?? sources['en']!)()) as unknown as [
    { default: SourceEmoji[] },
    { default: SourceMessages },
  ]
  const newest = newestVersion()
  const hasFlags = isDrawn('🇳🇱')
  return {
    locale,
    emojis: emojis
      .filter(({ group, version }) => group !== undefined && group !== COMPONENTS && version <= newest)
      .filter(({ group, hexcode }) => hasFlags || group !== FLAGS || !hexcode.startsWith('1F1'))
      .map(({ emoji, label, tags = [], group, version, skins }) => ({
        emoji,
        label,
        tags,
        category: group!,
        version,
        skins: skins && skinsOf(skins),
      })),
    categories: messages.groups
      .filter(({ order }) => order !== COMPONENTS)
      .map(({ order, message }) => ({ index: order, label: capital(message, locale) })),
    skinTones: Object.fromEntries(
      messages.skinTones.map(({ key, message }) => [key, capital(message, locale)]),
    ) as EmojiData['skinTones'],
  }
}

const skinsOf = (skins: NonNullable<SourceEmoji['skins']>) =>
  Object.fromEntries(
    // `tone` is a list for emojis with two people, whose skin tones can differ. The picker only offers a single tone.
    skins.flatMap(({ emoji, tone }) => (typeof tone === 'number' ? [[tones[tone - 1], emoji]] : [])),
  ) as Record<Tone, string>

const capital = (text: string, locale: string) => text.charAt(0).toLocaleUpperCase(locale) + text.slice(1)

/**
 * One emoji for each Unicode version, to detect the system's supported version. Older fonts show newer emojis as empty
 * boxes.
 */
const firstOf: [version: number, emoji: string][] = [
  [17, '🫪'],
  [16, '🫩'],
  [15.1, '🫨'],
  [14, '🫠'],
  [13.1, '🥲'],
]
const newestVersion = () => firstOf.find(([, emoji]) => isDrawn(emoji))?.[0] ?? 12

/** Whether the system's font contains the emoji. Missing ones are drawn in the text colour. */
function isDrawn(emoji: string): boolean {
  const context = new OffscreenCanvas(20, 20).getContext('2d', { willReadFrequently: true })
  if (!context) return true
  context.font = '16px sans-serif'
  context.textBaseline = 'top'
  context.fillText(emoji, 0, 0)
  const { data } = context.getImageData(0, 0, 20, 20)
  for (let at = 0; at < data.length; at += 4)
    if (data[at] !== data[at + 1] || data[at + 1] !== data[at + 2]) return true
  return false
}
