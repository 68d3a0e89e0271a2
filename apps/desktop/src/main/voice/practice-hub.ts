import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { isDevelopment } from '../identity.ts'
import { MODEL_MIRRORS, VOICE_MODELS, type VoiceModel } from './catalog.ts'

interface Catalog {
  catalog: readonly VoiceModel[]
  mirrors: readonly string[]
}

/** A development run can take its models from a hub of its own, beside those that can be had already. */
export async function readCatalog(): Promise<Catalog> {
  const hub = isDevelopment() ? process.env['QUORVEL_SPEECH_HUB'] : undefined
  const usual = { catalog: VOICE_MODELS, mirrors: MODEL_MIRRORS }
  if (!hub) return usual
  try {
    const answer: unknown = await (await fetch(`${hub}/catalog.json`)).json()
    if (!isRecord(answer) || !Array.isArray(answer['models'])) return usual
    const pinned = VOICE_MODELS.filter(({ revision }) => revision !== '')
    return { catalog: [...(answer['models'] as VoiceModel[]), ...pinned], mirrors: [hub, ...MODEL_MIRRORS] }
  } catch {
    return usual
  }
}
