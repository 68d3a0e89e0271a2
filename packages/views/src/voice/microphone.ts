export type VoiceFailure =
  | 'permission-denied'
  | 'no-microphone'
  | 'failed'
  | 'no-speech'
  | 'unavailable'
  | 'transcription-failed'

export class VoiceRecorderError extends Error {
  override readonly name = 'VoiceRecorderError'
  readonly failure: VoiceFailure
  constructor(failure: VoiceFailure) {
    super(failure)
    this.failure = failure
  }
}

const nameOf = (error: unknown) => (error instanceof Error || error instanceof DOMException ? error.name : '')

export function failureOf(error: unknown): VoiceFailure {
  const name = nameOf(error)
  if (['NotAllowedError', 'SecurityError', 'PermissionDeniedError'].includes(name)) return 'permission-denied'
  return ['NotFoundError', 'DevicesNotFoundError'].includes(name) ? 'no-microphone' : 'failed'
}

export const voiceInputSupported = (): boolean =>
  'MediaRecorder' in globalThis && typeof navigator.mediaDevices?.getUserMedia === 'function'

/** Noise suppression and gain control stay off, because speech models are trained on unprocessed recordings. */
const constraints = { echoCancellation: true, noiseSuppression: false, autoGainControl: false }

/** Opens exactly this microphone, or the system's default one for null. */
export const openExactMicrophone = (deviceId: string | null): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    audio: { ...constraints, ...(deviceId !== null && { deviceId: { exact: deviceId } }) },
  })

/** Falls back to the default microphone when the chosen one is no longer connected. */
export async function openMicrophone(deviceId: string | null): Promise<MediaStream> {
  try {
    return await openExactMicrophone(deviceId)
  } catch (error) {
    const isGone = ['OverconstrainedError', 'NotFoundError', 'DevicesNotFoundError'].includes(nameOf(error))
    if (deviceId === null || !isGone) throw error
    return openExactMicrophone(null)
  }
}

export const METER_MS = 50

/** Reports the loudness, from 0 to 1, every 50 ms. The returned function stops it. */
export function watchLevel(stream: MediaStream, onLevel: (level: number) => void): () => void {
  const context = new AudioContext()
  const analyser = context.createAnalyser()
  analyser.fftSize = 512
  context.createMediaStreamSource(stream).connect(analyser)
  const bytes = new Uint8Array(analyser.fftSize)
  const timer = setInterval(() => {
    analyser.getByteTimeDomainData(bytes)
    const power = bytes.reduce((sum, byte) => sum + ((byte - 128) / 128) ** 2, 0) / bytes.length
    onLevel(Math.min(1, 5 * Math.sqrt(power)))
  }, METER_MS)
  return () => {
    clearInterval(timer)
    context.close().catch(() => {})
  }
}
