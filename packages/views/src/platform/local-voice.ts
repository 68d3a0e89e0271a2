import type { VoiceAPI } from '@quorvel/core/desktop/bridge.ts'
import { desktopAPI } from './desktop-bridge.ts'
import { whole } from './whole.ts'

/** Dictation on this machine, where the application can do it. */
export const localVoiceAPI = (): VoiceAPI | undefined =>
  whole(desktopAPI()?.voice, ['listModels', 'onModelsChanged', 'transcribe'])
