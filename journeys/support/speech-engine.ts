import { mkdirSync, symlinkSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const ofPackage = createRequire(createRequire(import.meta.url).resolve('sherpa-onnx-node'))
/** The installed speech engine: its native module and libraries. */
export const speechEngineFolder = dirname(
  ofPackage.resolve(`sherpa-onnx-${process.platform}-${process.arch}/sherpa-onnx.node`),
)

/** Adds the speech engine to an application made by `installApplication`, where packaging would put it. */
export function installSpeechEngine(home: string): void {
  mkdirSync(join(home, 'application/resources'), { recursive: true })
  symlinkSync(speechEngineFolder, join(home, 'application/resources/voice-engine'))
}
