import { messageOf } from '@quorvel/core/lib/message-of.ts'
import type { VoiceWorkerRequest, VoiceWorkerResponse } from './voice/engine.ts'
import { createTranscriber } from './voice/recognizer.ts'

/** Entry of the speech process. Recognition blocks for seconds, so it must not run in the main process. */
const { load, transcribe } = createTranscriber(process.argv[2] ?? '')

async function handle(request: VoiceWorkerRequest): Promise<VoiceWorkerResponse> {
  const { id, spec } = request
  try {
    if (request.type === 'transcribe')
      return { id, ok: true, text: await transcribe(spec, request.samples, request.sampleRate) }
    await load(spec)
    return { id, ok: true }
  } catch (error) {
    return { id, ok: false, error: messageOf(error) }
  }
}

// Requests run one after the other, because they share the recognizer.
let last: Promise<unknown> = Promise.resolve()
process.parentPort.on('message', ({ data }) => {
  last = last.then(async () => process.parentPort.postMessage(await handle(data as VoiceWorkerRequest)))
})
