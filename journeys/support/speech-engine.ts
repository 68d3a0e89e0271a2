import { mkdirSync, symlinkSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const ofPackage = createRequire(createRequire(import.meta.url).resolve('sherpa-onnx-node'))
/** The folder of the installed speech engine with its native module and libraries. */
export const speechEngineFolder = dirname(
  ofPackage.resolve(`sherpa-onnx-${process.platform}-${process.arch}/sherpa-onnx.node`),
)

/** Adds the speech engine to an application created by `installApplication`, in the same place as the packaging. */
export function installSpeechEngine(home: string): void {
  mkdirSync(join(home, 'application/resources'), { recursive: true })
  symlinkSync(speechEngineFolder, join(home, 'application/resources/voice-engine'))
}
