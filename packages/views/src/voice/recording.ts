import { failureOf, openMicrophone, VoiceRecorderError, watchLevel } from './microphone.ts'

const TYPES = ['audio/webm;codecs=opus', 'audio/ogg;codecs=opus', 'audio/mp4']
const PIECE_MS = 250
const LEVEL_HISTORY = 240
const MIN_RECORDING_MS = 250
const SPEECH_LEVEL = 0.04
/** The main process accepts at most 150 seconds. */
export const MAX_RECORDING_MS = 140_000

export interface VoiceMeter {
  /** Loudness from 0 to 1, newest last. */
  levels: readonly number[]
  elapsedMs: number
}

export interface VoiceClip {
  blob: Blob
  durationMs: number
  heardSpeech: boolean
}

interface RecordingOptions {
  onMeter: (meter: VoiceMeter) => void
  /** Called when the recording has reached its maximum length. */
  onLimit: () => void
}

/** Records one clip. The microphone is open from `start` until `finish` or `discard`. */
export class Recording {
  readonly #options: RecordingOptions
  #stream: MediaStream | undefined
  #recorder: MediaRecorder | undefined
  #chunks: Blob[] = []
  #startedAt = 0
  #peak = 0
  #levels: readonly number[] = []
  #stopMeter = () => {}
  #isClosed = false

  constructor(options: RecordingOptions) {
    this.#options = options
  }

  /** Resolves once the recorder runs. Rejects with a `VoiceRecorderError`. */
  async start(deviceId: string | null): Promise<void> {
    let stream: MediaStream
    try {
      stream = await openMicrophone(deviceId)
    } catch (error) {
      throw new VoiceRecorderError(failureOf(error))
    }
    if (this.#isClosed) {
      // The recording was discarded while the permission prompt was open, so close the microphone again.
      for (const track of stream.getTracks()) track.stop()
      return
    }
    this.#stream = stream
    const mimeType = TYPES.find((type) => MediaRecorder.isTypeSupported(type))
    try {
      const recorder = new MediaRecorder(stream, mimeType ? { mimeType } : {})
      recorder.ondataavailable = ({ data }) => {
        if (data.size > 0) this.#chunks.push(data)
      }
      recorder.start(PIECE_MS)
      this.#recorder = recorder
    } catch {
      this.release()
      throw new VoiceRecorderError('failed')
    }
    this.#startedAt = performance.now()
    this.#startMeter(stream)
  }

  async finish(): Promise<VoiceClip> {
    const durationMs = performance.now() - this.#startedAt
    const isSpeech = durationMs >= MIN_RECORDING_MS && this.#peak >= SPEECH_LEVEL
    const recorder = this.#recorder
    if (recorder && recorder.state !== 'inactive')
      await new Promise((stopped) => {
        recorder.onstop = stopped
        recorder.stop()
      })
    const type = recorder?.mimeType || this.#chunks[0]?.type || 'audio/webm'
    const blob = new Blob(this.#chunks, { type })
    this.release()
    return { blob, durationMs, heardSpeech: isSpeech && blob.size > 0 }
  }

  /** Can be called at any time, also while the microphone is being opened. */
  discard(): void {
    const recorder = this.#recorder
    this.#recorder = undefined
    if (recorder && recorder.state !== 'inactive') {
      recorder.onstop = null
      recorder.stop()
    }
    this.#chunks = []
    this.release()
  }

  release(): void {
    this.#isClosed = true
    this.#stopMeter()
    this.#stopMeter = () => {}
    for (const track of this.#stream?.getTracks() ?? []) track.stop()
    this.#stream = undefined
  }

  #startMeter(stream: MediaStream): void {
    try {
      this.#stopMeter = watchLevel(stream, (level) => {
        const elapsedMs = performance.now() - this.#startedAt
        this.#peak = Math.max(this.#peak, level)
        this.#levels = [...this.#levels.slice(1 - LEVEL_HISTORY), level]
        this.#options.onMeter({ levels: this.#levels, elapsedMs })
        if (elapsedMs >= MAX_RECORDING_MS) this.#options.onLimit()
      })
    } catch {
      // Without a meter silence can't be told from speech, so the clip counts as speech.
      this.#peak = 1
    }
  }
}

const SAMPLE_RATE = 16_000

/** Decodes a clip to what speech models expect: mono samples at 16 kHz. */
export async function decodeClip(blob: Blob): Promise<Float32Array> {
  const context = new OfflineAudioContext(1, 1, SAMPLE_RATE)
  const audio = await context.decodeAudioData(await blob.arrayBuffer())
  const channels = Array.from({ length: audio.numberOfChannels }, (_, index) => audio.getChannelData(index))
  const [only] = channels
  if (channels.length === 1 && only) return only
  return Float32Array.from(
    { length: audio.length },
    (_, at) => channels.reduce((sum, channel) => sum + channel[at]!, 0) / channels.length,
  )
}
