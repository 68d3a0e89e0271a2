import { messageOf } from '@quorvel/core/lib/message-of.ts'
import type { VoiceWorkerRequest, VoiceWorkerResponse } from './voice/engine.ts'
import { createTranscriber } from './voice/recognizer.ts'

/** The process that turns speech into text, away from the windows: loading a model and listening can take seconds. */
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

// One after the other: they share a recognizer.
let last: Promise<unknown> = Promise.resolve()
process.parentPort.on('message', ({ data }) => {
  last = last.then(async () => process.parentPort.postMessage(await handle(data as VoiceWorkerRequest)))
})
