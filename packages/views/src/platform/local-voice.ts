import type { VoiceAPI } from '@quorvel/core/desktop/bridge.ts'
import { desktopAPI } from './desktop-bridge.ts'
import { ifComplete } from './if-complete.ts'

/** Dictation on this machine, where the application can do it. */
export const localVoiceAPI = (): VoiceAPI | undefined =>
  ifComplete(desktopAPI()?.voice, ['listModels', 'onModelsChanged', 'transcribe'])
