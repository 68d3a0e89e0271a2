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

/** Fillers that are real words in other languages, such as German and Portuguese. */
const AMBIGUOUS_FILLER = /^(?:um|er+)$/i
/** Common English words that don't exist in German and Portuguese. */
const ENGLISH_WORD =
  /(?<!\p{L})(?:and|are|but|can|have|how|i|is|it|let|my|not|of|our|please|should|that|the|they|this|to|we|what|with|you|your)(?!\p{L})/iu

function withoutFillers(text: string, fillers: RegExp): string {
  const rest = text.replace(fillers, '')
  const isEnglish = !/\p{L}/u.test(rest) || ENGLISH_WORD.test(rest)
  return text.replace(fillers, (match, word: string, at: number) => {
    const isAbbreviation = word !== word.toLowerCase() && word === word.toUpperCase() // "ER diagram"
    if (isAbbreviation) return match
    if (!AMBIGUOUS_FILLER.test(word)) return ''
    const isSetOff =
      /(?:^|[,.;:!?…])\s*$/.test(text.slice(0, at)) && /^\s*(?:$|[,.;:!?…])/.test(text.slice(at + word.length))
    return isEnglish && isSetOff ? '' : match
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
