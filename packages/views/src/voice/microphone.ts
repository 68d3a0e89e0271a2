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

/** Whether this page can hear and record. */
export const voiceInputSupported = (): boolean =>
  'MediaRecorder' in globalThis && typeof navigator.mediaDevices?.getUserMedia === 'function'

/** Speech models were trained on plain recordings: only the echo of the loudspeakers is taken out. */
const constraints = { echoCancellation: true, noiseSuppression: false, autoGainControl: false }

/** A chosen microphone that is gone gives way to the system's. */
export async function openMicrophone(deviceId: string | null): Promise<MediaStream> {
  const open = (audio: MediaTrackConstraints) => navigator.mediaDevices.getUserMedia({ audio })
  if (deviceId !== null)
    try {
      return await open({ ...constraints, deviceId: { exact: deviceId } })
    } catch (error) {
      if (!['OverconstrainedError', 'NotFoundError', 'DevicesNotFoundError'].includes(nameOf(error))) throw error
    }
  return open(constraints)
}

export const METER_MS = 50

/** Tells how loud it is, from 0 to 1, until the answered function is called. */
export function watchLevel(stream: MediaStream, hear: (level: number) => void): () => void {
  const context = new AudioContext()
  const analyser = context.createAnalyser()
  analyser.fftSize = 512
  context.createMediaStreamSource(stream).connect(analyser)
  const bytes = new Uint8Array(analyser.fftSize)
  const timer = setInterval(() => {
    analyser.getByteTimeDomainData(bytes)
    const power = bytes.reduce((sum, byte) => sum + ((byte - 128) / 128) ** 2, 0) / bytes.length
    hear(Math.min(1, 5 * Math.sqrt(power)))
  }, METER_MS)
  return () => {
    clearInterval(timer)
    context.close().catch(() => {})
  }
}
