/*
 * Answers the pages' voice requests from a model store, a speech engine in a separate process and
 * a history store. Values from pages arrive as unknown and are checked here or in loadSpec before
 * use. The model handlers share one opening promise and the history handlers one ready promise, so
 * early messages wait for the stores instead of failing. Changes in either store are broadcast
 * back to the pages.
 */
import { join } from 'node:path'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import type { VoiceModelsSnapshot, VoiceTranscribeResult } from '@quorvel/core/desktop/bridge.ts'
import { VOICE_SAMPLE_RATE } from '@quorvel/core/voice/dictation-languages.ts'
import { app, net, utilityProcess } from 'electron'
import { resourceFile } from '../application-files.ts'
import { answer, hear, broadcast } from '../page-door.ts'
import { type SpeechProcess, VoiceEngine } from './engine.ts'
import { isHistoryStatus, isKeepDays, VoiceHistoryStore } from './history-store.ts'
import { ModelStore } from './model-store.ts'
import { readCatalog } from './practice-hub.ts'
import { loadSpec } from './recognizer-spec.ts'

/** The longest accepted recording: 150 seconds at 16,000 samples per second. */
const MOST_SAMPLES = 2_400_000
const MOST_AUDIO_BYTES = 16 * 1024 * 1024

/**
 * Runs recognition in an Electron utility process, so that a long decode doesn't block the main
 * process. The returned object hides the child behind the four functions that VoiceEngine works
 * with.
 */
function startSpeechProcess(engineDir: string): SpeechProcess {
  const child = utilityProcess.fork(join(import.meta.dirname, 'speech.js'), [engineDir], {
    serviceName: 'Quorvel Voice',
  })
  return {
    post: (request) => child.postMessage(request),
    onMessage: (listen) => child.on('message', listen),
    onExit: (listen) => child.on('exit', listen),
    kill: () => void child.kill(),
  }
}

/**
 * Whatever isKeepDays rejects becomes null, so the history store receives an accepted value or
 * null.
 */
const asKeepDays = (value: unknown): number | null => (isKeepDays(value) ? value : null)

/** Connects speech models, speech recognition and the dictation history to the pages. */
export function setupVoiceInput(): void {
  const engine = new VoiceEngine({ engineDir: resourceFile('voice-engine'), start: startSpeechProcess })
  const folder = app.getPath('userData')
  // Not awaited, so that the handlers below are registered at once. A change reported during the
  // store's init calls announce, which waits for this same promise and therefore broadcasts only
  // after init is done.
  const opening = openModels(join(folder, 'voice-models'), () => void announce())
  const snapshot = async (): Promise<VoiceModelsSnapshot> => {
    const models = (await opening).list()
    // With an empty model list, the engine is reported as unavailable even if it is installed.
    return { engineAvailable: engine.available() && models.length > 0, models }
  }
  const announce = async () => broadcast('voice:models', await snapshot())

  answer('voice:list-models', snapshot)
  answer('voice:download-model', async (id) => {
    const models = await opening
    // The download isn't awaited, so the page's request doesn't stay open until it ends.
    if (typeof id === 'string') void models.download(id)
  })
  answer('voice:cancel-download', async (id) => {
    if (typeof id === 'string') (await opening).cancel(id)
  })
  answer('voice:delete-model', async (id) => {
    const models = await opening
    if (typeof id !== 'string' || !models.findVoiceModel(id)) return
    // The speech process may have this model's files open, so it is stopped before they are
    // removed. An unknown id has already returned above and doesn't interrupt it.
    engine.stop()
    await models.remove(id)
  })
  // A hint without an answer: if a check fails, nothing happens. The transcribe request repeats
  // the checks and reports the reason.
  hear('voice:prepare', (request) => {
    void opening.then((models) => {
      const spec = loadSpec(request, models)
      if (spec && engine.available() && models.isReady(spec.modelId)) engine.prepare(spec)
    })
  })
  answer('voice:transcribe', async (request): Promise<VoiceTranscribeResult> => {
    const models = await opening
    const spec = loadSpec(request, models)
    const samples = isRecord(request) ? request['samples'] : undefined
    // Exactly 2,400,000 samples still pass; one more is refused, as are an empty clip and an
    // unknown model.
    if (!spec || !(samples instanceof Float32Array) || samples.length === 0 || samples.length > MOST_SAMPLES)
      return { ok: false, reason: 'failed', error: 'invalid request' }
    if (!engine.available()) return { ok: false, reason: 'engine-unavailable' }
    if (!models.isReady(spec.modelId)) return { ok: false, reason: 'model-missing' }
    try {
      // The request carries no sample rate, so the page must record at VOICE_SAMPLE_RATE. Another
      // rate would be read at the wrong speed.
      return { ok: true, text: await engine.transcribe(spec, samples, VOICE_SAMPLE_RATE) }
    } catch (error) {
      // An engine failure becomes a normal result, so the page receives the message instead of a
      // rejected request.
      return { ok: false, reason: 'failed', error: messageOf(error) }
    }
  })
  answerHistory(join(folder, 'voice-history'))
  app.on('will-quit', () => engine.stop())
}

async function openModels(root: string, onChange: () => void): Promise<ModelStore> {
  const store = new ModelStore({
    root,
    onChange,
    fetch: (address, options) => net.fetch(address, options),
    catalog: await readCatalog(),
  })
  // Callers get the store only after init, so none of them sees it half read.
  await store.init()
  return store
}

function answerHistory(folder: string): void {
  const history = new VoiceHistoryStore({ folder, onChange: () => broadcast('voice:history:changed', null) })
  // If the folder can't be read, the history starts empty.
  const ready = history.init().catch(() => {})

  answer('voice:history:list', async () => {
    await ready
    // Expiry comes first, so that the list shows what is left after it.
    await history.expire()
    return history.list()
  })
  answer('voice:history:save', async (request) => {
    await ready
    if (!isRecord(request)) return null
    const { audio, mimeType, durationMs, keepDays } = request
    if (!(audio instanceof Uint8Array) || audio.length === 0 || audio.length > MOST_AUDIO_BYTES) return null
    if (typeof mimeType !== 'string' || !Number.isFinite(durationMs)) return null
    // The finite check above makes the cast hold. A duration of -5 is stored as 0, and a longer
    // type is cut to 100 characters.
    return history.save(audio, mimeType.slice(0, 100), Math.max(0, durationMs as number), asKeepDays(keepDays))
  })
  answer('voice:history:update', async (value) => {
    await ready
    if (!isRecord(value) || typeof value['id'] !== 'string' || !isRecord(value['change'])) return
    const { status, text } = value['change']
    if (isHistoryStatus(status)) await history.update(value['id'], { status, text })
  })
  answer('voice:history:audio', async (id) => {
    await ready
    return typeof id === 'string' ? history.audio(id) : null
  })
  answer('voice:history:remove', async (id) => {
    await ready
    if (typeof id === 'string') await history.remove(id)
  })
  answer('voice:history:retention', async (keepDays) => {
    await ready
    // A number that isn't an accepted period counts as null, while other types, such as the string
    // '7', change nothing.
    if (keepDays === null || typeof keepDays === 'number') await history.setRetention(asKeepDays(keepDays))
  })
  answer('voice:history:clear', async () => {
    await ready
    await history.clear()
  })
}
