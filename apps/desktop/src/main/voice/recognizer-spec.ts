import { isVoiceLanguage, type VoiceLanguage } from '@quorvel/core/voice/dictation-languages.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import type { RecognizerKind, VoiceModel } from './catalog.ts'

/** What the speech process needs to build a recognizer. Requests with equal keys share one. */
export interface RecognizerSpec {
  key: string
  recognizer: RecognizerKind
  dir: string
  language: VoiceLanguage
  /** The words to expect, separated by commas. */
  hotwords: string
}

const MAX_HOTWORDS = 60
const MAX_HOTWORD_CHARS = 600
const MAX_HOTWORD_LENGTH = 40

/** Cleans the expected words of a request: comma-separated for the engine, with limits on their number and length. */
export function hotwordList(value: unknown): string {
  if (!Array.isArray(value)) return ''
  const taken: string[] = []
  let length = 0
  for (const item of value as unknown[]) {
    if (taken.length === MAX_HOTWORDS) break
    if (typeof item !== 'string') continue
    const word = item
      .replace(/[,，\s]+/g, ' ')
      .trim()
      .slice(0, MAX_HOTWORD_LENGTH)
    if (word === '' || length + word.length > MAX_HOTWORD_CHARS) continue
    taken.push(word)
    length += word.length + 1
  }
  return taken.join(',')
}

interface Models {
  findVoiceModel: (id: unknown) => VoiceModel | undefined
  modelDir: (id: string) => string
}

/** Returns the recognizer for a request, or undefined if the request names no known model. */
export function loadSpec(request: unknown, models: Models): (RecognizerSpec & { modelId: string }) | undefined {
  const model = isRecord(request) ? models.findVoiceModel(request['modelId']) : undefined
  if (!model || !isRecord(request)) return undefined
  const { id, revision, recognizer } = model
  const wanted = request['language']
  const language = model.languageHint && isVoiceLanguage(wanted) ? wanted : 'auto'
  const hotwords = model.hotwords ? hotwordList(request['hotwords']) : ''
  return {
    modelId: id,
    key: `${id}@${revision}:${language}:${hotwords}`,
    recognizer,
    dir: models.modelDir(id),
    language,
    hotwords,
  }
}
