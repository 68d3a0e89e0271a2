import { mkdirSync, symlinkSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

/** Adds the speech engine to an application made by `installApplication`, where packaging would put it. */
export function installSpeechEngine(home: string): void {
  const ofPackage = createRequire(createRequire(import.meta.url).resolve('sherpa-onnx-node'))
  const engine = dirname(ofPackage.resolve(`sherpa-onnx-${process.platform}-${process.arch}/sherpa-onnx.node`))
  mkdirSync(join(home, 'application/resources'), { recursive: true })
  symlinkSync(engine, join(home, 'application/resources/voice-engine'))
}
