import { CJK } from './dictation-separator.ts'
import { useVoiceSettingsStore } from './voice-settings.ts'

/** Characters after which no space is needed before the next word. */
const BREAK = /[\s,.;:!?，。、；：！？…-]/

/** Sentences that only contain a filler word, as speech models write them: "Um." or "嗯。" */
const FILLER_SENTENCES = /(?<=(?:^|[.!?…。！？])\s*)(u+h*m+|u+h+|e+r+m*|h+m+|[嗯呃]+)(?:[…。！？]+|[.!?]+(?!\S))/giu
/** Filler words in languages without spaces between words. */
const GLUED_FILLERS = /[嗯呃]+|え[ーっ]と|あの[ーう]/gu
/** Filler words separated by spaces or punctuation. */
const SPOKEN_FILLERS = /(?<=^|[\s,.;:!?])(u+h*m+|u+h+|e+r+m*|h+m+)(?:,(?=\s)|(?![\p{L}\p{N}'’-]))/giu

/** Common English words that don't exist in German and Portuguese, where "um" is a real word. */
const ENGLISH_WORDS = new Set(
  (
    'about and are because but can could from get have hello here hi how i is it just let make my need new not now of ' +
    'our please should thanks that the then there they think this to today want we what when which who with would yes ' +
    'you your'
  ).split(' '),
)

function withoutFillers(text: string, fillers: RegExp): string {
  const words = text.replace(fillers, '').match(/\p{L}+/gu) ?? []
  const englishCount = words.filter((word) => ENGLISH_WORDS.has(word.toLowerCase())).length
  const isEnglish = englishCount * 3 >= words.length
  return text.replace(fillers, (match, filler: string, at: number) => {
    const isAbbreviation = filler !== filler.toLowerCase() && filler === filler.toUpperCase() // "ER diagram"
    if (isAbbreviation) return match
    if (!/^(?:um|er+)$/i.test(filler)) return ''
    const isSetOff =
      /(?:^|[,.;:!?…])\s*$/.test(text.slice(0, at)) && /^\s*(?:$|[,.;:!?…])/.test(text.slice(at + filler.length))
    // "Er" is a real word in several languages that share short words with English.
    const isFiller = (isSetOff && englishCount > 0) || (isEnglish && (words.length === 0 || /^um$/i.test(filler)))
    return isFiller ? '' : match
  })
}

export function removeSpokenFillers(text: string): string {
  const sentences = withoutFillers(text, FILLER_SENTENCES)
  const withoutGluedFillers = sentences.replace(GLUED_FILLERS, (filler, at: number) => {
    const [before, after] = [sentences[at - 1], sentences[at + filler.length]]
    if (!before || !after || BREAK.test(before) || BREAK.test(after)) return ''
    return CJK.test(before) && CJK.test(after) ? '' : ' '
  })
  return withoutFillers(withoutGluedFillers, SPOKEN_FILLERS)
    .replace(/\s{2,}/g, ' ')
    .replace(/^[\s,，、]+/, '')
    .trim()
}

const escapeRegExp = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, String.raw`\$&`)

/** Applies the person's preferred spelling: "dev ops" becomes "DevOps". */
export function applyVocabulary(text: string, words: readonly string[]): string {
  return words.reduce((written, given) => {
    const word = given.trim()
    if (!/\p{L}/u.test(word) || word.toLowerCase() === word.toUpperCase()) return written
    const parts = word.split(/\s+|(?<=\p{Ll})(?=\p{Lu})/u).filter(Boolean)
    const spoken = parts.map(escapeRegExp).join(String.raw`[\s\-]?`)
    return written.replace(new RegExp(String.raw`(?<![\p{L}\p{N}])${spoken}(?![\p{L}\p{N}])`, 'giu'), () => word)
  }, text)
}

/** Prepares recognised speech for insertion into a text. Empty if it only contained filler words. */
export function cleanTranscript(text: string): string {
  const { removeFillers, vocabulary } = useVoiceSettingsStore.getState()
  return applyVocabulary(removeFillers ? removeSpokenFillers(text) : text, vocabulary).trim()
}

const MOST_HOTWORDS = 60
let contextWords: readonly string[] = []

/** Sets names from the workspace, such as those of people and projects, that speech models should recognise. */
export const setVoiceContextWords = (words: readonly string[]): void => void (contextWords = words)

/**
 * Returns the words that a speech model should recognise. The person's own vocabulary comes first, because the number
 * of words is limited.
 */
export function voiceHotwords(vocabulary: readonly string[], context = contextWords): string[] {
  const taken = new Map<string, string>()
  for (const given of [...vocabulary, ...context]) {
    if (taken.size === MOST_HOTWORDS) break
    const word = given.trim()
    if (word !== '' && !taken.has(word.toLowerCase())) taken.set(word.toLowerCase(), word)
  }
  return [...taken.values()]
}
