import type {
  VoiceHistoryStatus,
  VoiceModelsSnapshot,
  VoiceModelState,
  VoiceRequest,
  VoiceTranscribeResult,
} from '@quorvel/core/desktop/bridge.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { voiceHotwords } from '@quorvel/core/voice/transcript-text.ts'
import { create } from 'zustand'
import { localVoiceAPI } from '../platform/local-voice.ts'
import { decodeClip, Recording, type VoiceClip } from './recording.ts'

/** Recording, transcription and history as dictation uses them. Tests replace it. */
export interface VoiceRuntime {
  record: (...options: ConstructorParameters<typeof Recording>) => Pick<Recording, 'start' | 'finish' | 'discard'>
  prepare: (model: VoiceModelState) => void
  transcribe: (clip: Blob, model: VoiceModelState) => Promise<VoiceTranscribeResult>
  history?: {
    /** Resolves to the new entry's id, or to null when it was refused. */
    save: (clip: VoiceClip, keepDays: number | null) => Promise<string | null>
    update: (id: string, status: VoiceHistoryStatus, text?: string) => void
  }
}

/** Reads the settings for each request, so that a change applies from the next one on. */
function requestFor({ id }: VoiceModelState): VoiceRequest {
  const { language, vocabulary } = useVoiceSettingsStore.getState()
  return { modelId: id, language, hotwords: voiceHotwords(vocabulary) }
}

/** Undefined outside the desktop application. */
export function desktopVoiceRuntime(): VoiceRuntime | undefined {
  const bridge = localVoiceAPI()
  if (!bridge) return undefined
  const { history } = bridge
  return {
    record: (options) => new Recording(options),
    prepare: (model) => bridge.prepare(requestFor(model)),
    transcribe: async (clip, model) => bridge.transcribe({ ...requestFor(model), samples: await decodeClip(clip) }),
    ...(history && {
      history: {
        save: async ({ blob, durationMs }, keepDays) => {
          const audio = new Uint8Array(await blob.arrayBuffer())
          return (await history.save({ audio, mimeType: blob.type, durationMs, keepDays }))?.id ?? null
        },
        update: (id, status, text) =>
          void history.update(id, { status, ...(text !== undefined && { text }) }).catch(() => {}),
      },
    }),
  }
}

interface Models {
  snapshot: VoiceModelsSnapshot | undefined
}

const useModelsStore = create<Models>()(() => ({ snapshot: undefined }))

let isWatching = false
function watchModels(): void {
  const bridge = localVoiceAPI()
  if (isWatching || !bridge) return
  isWatching = true
  let hasChanged = false
  bridge.onModelsChanged((snapshot) => {
    hasChanged = true
    useModelsStore.setState({ snapshot })
  })
  bridge.listModels().then(
    (snapshot) => {
      // A change reported before this response is newer.
      if (!hasChanged) useModelsStore.setState({ snapshot })
    },
    () => {},
  )
}

/** The state of all speech models. Undefined until the main process has responded. */
export function useVoiceModels(): VoiceModelsSnapshot | undefined {
  watchModels()
  return useModelsStore((state) => state.snapshot)
}

export function voiceModels(): VoiceModelsSnapshot | undefined {
  watchModels()
  return useModelsStore.getState().snapshot
}

/** The model that dictation uses: the preferred one if it is installed, else the first installed one. */
export function pickVoiceModel(
  snapshot: VoiceModelsSnapshot | undefined,
  preferredId: string | null,
): VoiceModelState | undefined {
  const ready = snapshot?.models.filter(({ status }) => status === 'ready') ?? []
  return ready.find(({ id }) => id === preferredId) ?? ready[0]
}
