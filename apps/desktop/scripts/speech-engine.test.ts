import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { createRequire } from 'node:module'
import { practiceModelFiles, TONES } from '@quorvel/workspace-server/speech-models/practice-models.ts'
import { expect, it } from 'vitest'
import { createTranscriber } from '../src/main/voice/recognizer.ts'
import type { RecognizerSpec } from '../src/main/voice/recognizer-spec.ts'

const RATE = 16_000
const engineDir = dirname(
  createRequire(createRequire(import.meta.url).resolve('sherpa-onnx-node')).resolve(
    `sherpa-onnx-${process.platform === 'win32' ? 'win' : process.platform}-${process.arch}/sherpa-onnx.node`,
  ),
)

/** Tones with pauses between them. */
function say(...words: (keyof typeof TONES)[]): Float32Array {
  const [tone, pause] = [0.4 * RATE, 0.25 * RATE]
  const samples = new Float32Array(words.length * (tone + pause) + pause)
  for (const [index, word] of words.entries())
    for (let at = 0; at < tone; at += 1) {
      const fade = Math.min(1, at / 400, (tone - at) / 400)
      samples[pause + index * (tone + pause) + at] = 0.3 * fade * Math.sin((2 * Math.PI * TONES[word] * at) / RATE)
    }
  return samples
}

function install(recognizer: keyof typeof practiceModelFiles): RecognizerSpec {
  const dir = mkdtempSync(join(tmpdir(), 'speech-model-'))
  for (const [name, content] of Object.entries(practiceModelFiles[recognizer]()))
    writeFileSync(join(dir, name), content)
  return { key: dir, recognizer, dir, language: 'auto', hotwords: '' }
}

it('writes what it hears, with the real engine', async () => {
  const { transcribe } = createTranscriber(engineDir)
  const spec = install('sense-voice')
  expect(await transcribe(spec, say('hello', 'um', 'dev', 'ops'), RATE)).toBe('hello um dev ops')
  expect(await transcribe(spec, new Float32Array(RATE), RATE)).toBe('')
})
