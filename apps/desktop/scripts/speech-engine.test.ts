import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { createRequire } from 'node:module'
import { practiceModelFiles } from '@quorvel/workspace-server/speech-models/practice-models.ts'
import { PRACTICE_RATE, say } from '@quorvel/workspace-server/speech-models/practice-speech.ts'
import { expect, it, onTestFinished } from 'vitest'
import { createTranscriber } from '../src/main/voice/recognizer.ts'
import type { RecognizerSpec } from '../src/main/voice/recognizer-spec.ts'

const engineDir = dirname(
  createRequire(createRequire(import.meta.url).resolve('sherpa-onnx-node')).resolve(
    `sherpa-onnx-${process.platform === 'win32' ? 'win' : process.platform}-${process.arch}/sherpa-onnx.node`,
  ),
)

function install(recognizer: keyof typeof practiceModelFiles): RecognizerSpec {
  const dir = mkdtempSync(join(tmpdir(), 'speech-model-'))
  onTestFinished(() => rmSync(dir, { recursive: true, force: true }))
  for (const [name, content] of Object.entries(practiceModelFiles[recognizer]()))
    writeFileSync(join(dir, name), content)
  return { key: dir, recognizer, dir, language: 'auto', hotwords: '' }
}

const words = ['hello', 'um', 'dev', 'ops'] as const

it.each(['sense-voice', 'nemo-transducer'] as const)('transcribes with a %s model in the real engine', async (kind) => {
  const { transcribe } = createTranscriber(engineDir)
  const spec = install(kind)
  expect(await transcribe(spec, say(...words), PRACTICE_RATE)).toBe('hello um dev ops')
  expect(await transcribe(spec, new Float32Array(PRACTICE_RATE), PRACTICE_RATE)).toBe('')
})

it('transcribes a clip of 45 seconds completely and in order', async () => {
  const spoken = Array.from({ length: 70 }, (_, index) => words[index % words.length]!)
  const text = await createTranscriber(engineDir).transcribe(install('sense-voice'), say(...spoken), PRACTICE_RATE)
  expect(text).toBe(spoken.join(' '))
})
