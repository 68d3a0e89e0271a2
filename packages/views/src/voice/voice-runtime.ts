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

/** What dictation needs of the machine. */
export interface VoiceRuntime {
  record: (...options: ConstructorParameters<typeof Recording>) => Pick<Recording, 'start' | 'finish' | 'discard'>
  prepare: (model: VoiceModelState) => void
  transcribe: (clip: Blob, model: VoiceModelState) => Promise<VoiceTranscribeResult>
  history?: {
    /** Answers the entry's id, or null when it was not kept. */
    save: (clip: VoiceClip, keepDays: number | null) => Promise<string | null>
    update: (id: string, status: VoiceHistoryStatus, text?: string) => void
  }
}

/** The settings as they are now, so that a change counts from the next request on. */
function requestFor({ id }: VoiceModelState): VoiceRequest {
  const { language, vocabulary } = useVoiceSettingsStore.getState()
  return { modelId: id, language, hotwords: voiceHotwords(vocabulary) }
}

/** Nothing in a browser. */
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
  let hasNews = false
  bridge.onModelsChanged((snapshot) => {
    hasNews = true
    useModelsStore.setState({ snapshot })
  })
  bridge.listModels().then(
    (snapshot) => {
      // A change that came first is newer.
      if (!hasNews) useModelsStore.setState({ snapshot })
    },
    () => {},
  )
}

/** The speech models of this machine. Nothing until they are known. */
export function useVoiceModels(): VoiceModelsSnapshot | undefined {
  watchModels()
  return useModelsStore((state) => state.snapshot)
}

export function voiceModels(): VoiceModelsSnapshot | undefined {
  watchModels()
  return useModelsStore.getState().snapshot
}

/** The model that dictation uses: the preferred one if it is there, else the first that is. */
export function pickVoiceModel(
  snapshot: VoiceModelsSnapshot | undefined,
  preferredId: string | null,
): VoiceModelState | undefined {
  const ready = snapshot?.models.filter(({ status }) => status === 'ready') ?? []
  return ready.find(({ id }) => id === preferredId) ?? ready[0]
}
