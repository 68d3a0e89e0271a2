/*
 * Loads a speech model once for each language into the same transcriber and watches the memory of
 * the process. The model files are generated in a temporary folder, which is removed when the test
 * ends.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { VOICE_LANGUAGES } from '@quorvel/core/voice/dictation-languages.ts'
import { practiceModelFiles } from '@quorvel/workspace-server/speech-models/practice-models.ts'
import { it, onTestFinished } from 'vitest'
import { createTranscriber } from '../../apps/desktop/src/main/voice/recognizer.ts'
import { speechEngineFolder } from '../support/speech-engine.ts'
import { figure } from './figure.ts'

it('holds one speech model in memory, whatever the language', async () => {
  const dir = mkdtempSync(join(tmpdir(), 'speech-model-'))
  onTestFinished(() => rmSync(dir, { recursive: true }))
  for (const [name, content] of Object.entries(practiceModelFiles['sense-voice'](90_000)))
    writeFileSync(join(dir, name), content)
  const { load } = createTranscriber(speechEngineFolder)
  const memory: number[] = []
  for (const language of VOICE_LANGUAGES) {
    // The language is also the key, while the files stay the same. If models were kept for each
    // key, every turn would add another one.
    await load({ key: language, recognizer: 'sense-voice', dir, language, hotwords: '' })
    // The resident set also counts what native code allocates outside the JavaScript heap.
    memory.push(process.memoryUsage().rss)
  }
  // The first value still includes memory that was needed to load the model.
  const [, second = NaN] = memory
  figure('Memory after six speech models of 200 MB, beside the second', memory.at(-1)! / second, 'times', 2)
})
