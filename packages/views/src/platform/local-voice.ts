import type { VoiceAPI } from '@quorvel/core/desktop/bridge.ts'
import { desktopAPI } from './desktop-bridge.ts'
import { ifComplete } from './if-complete.ts'

/** The local dictation API, if the application has one. */
export const localVoiceAPI = (): VoiceAPI | undefined =>
  ifComplete(desktopAPI()?.voice, ['listModels', 'onModelsChanged', 'transcribe'])
