import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { isDevelopment } from '../identity.ts'
import { VOICE_MODELS, type VoiceModel } from './catalog.ts'

/**
 * The speech models that can be downloaded. A development run can add small practice models: `QUORVEL_SPEECH_HUB` holds
 * the addresses, separated by spaces, of hosts that serve them.
 */
export async function readCatalog(): Promise<readonly VoiceModel[]> {
  const downloadable = VOICE_MODELS.filter(({ revision }) => revision !== '')
  const hubs = isDevelopment() ? process.env['QUORVEL_SPEECH_HUB'] : undefined
  if (!hubs) return downloadable
  const mirrors = hubs.split(' ')
  try {
    const response: unknown = await (await fetch(`${mirrors[0]}/catalog.json`)).json()
    if (!isRecord(response) || !Array.isArray(response['models'])) return downloadable
    const practice = (response['models'] as VoiceModel[]).map((model) => ({ ...model, mirrors }))
    return [...practice, ...downloadable]
  } catch {
    return downloadable
  }
}
