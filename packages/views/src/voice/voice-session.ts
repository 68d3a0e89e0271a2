import type { VoiceTranscribeResult } from '@quorvel/core/desktop/bridge.ts'
import type { VoiceActivation } from '@quorvel/core/voice/voice-settings.ts'
import type { VoiceFailure } from './microphone.ts'

/**
 * The dictation of this window. It goes from "requesting" the microphone to "recording", "transcribing" and back to
 * "idle". "error" and "setup", the dialog that offers a speech model, wait for the user.
 */
export interface VoiceSessionState {
  /** The composer that receives the text. */
  targetId: string | null
  phase: 'idle' | 'requesting' | 'recording' | 'transcribing' | 'error' | 'setup'
  /** "strip" is a tapped recording, "hud" push-to-talk, and "pending" a press that may still become either. */
  mode: 'strip' | 'hud' | 'pending'
  /** Set while the press that started the recording lasts. */
  heldBy: 'pointer' | 'keyboard' | null
  /** Whether the composer is sent after the text is inserted. */
  submits: boolean
  error: VoiceFailure | null
  /** Whether a retry transcribes the same recording again instead of starting a new one. */
  canRetry: boolean
}

export type VoiceEvent =
  /** The microphone button or the shortcut went down. */
  | { is: 'pressed'; targetId: string; by: 'pointer' | 'keyboard'; activation: VoiceActivation }
  | { is: 'released' }
  /** The press has lasted too long for a tap. */
  | { is: 'held' }
  /** A press that can't be held. */
  | { is: 'toggled'; targetId: string }
  | { is: 'stopped'; submits: boolean }
  /** The microphone is open. */
  | { is: 'opened' }
  /** The recording can't be transcribed. */
  | { is: 'refused'; reason: Extract<VoiceTranscribeResult, { ok: false }>['reason'] }
  | { is: 'failed'; error: VoiceFailure }
  | { is: 'retried' }
  | { is: 'ended' }

export const IDLE: VoiceSessionState = {
  targetId: null,
  phase: 'idle',
  mode: 'strip',
  heldBy: null,
  submits: false,
  error: null,
  canRetry: false,
}

const MODES = { auto: 'pending', toggle: 'strip', hold: 'hud' } as const

export const isCapturing = ({ phase }: VoiceSessionState): boolean => phase === 'requesting' || phase === 'recording'

/** Returns the same object if the event has no meaning in the current phase. */
export function nextSession(session: VoiceSessionState, event: VoiceEvent): VoiceSessionState {
  const { targetId, phase, mode, heldBy } = session
  switch (event.is) {
    case 'pressed':
      if (isBusy(session, event.targetId) || phase === 'setup') return session
      if (isCapturing(session)) return mode === 'strip' && !heldBy ? stop(session, false) : session
      return { ...start(event.targetId), mode: MODES[event.activation], heldBy: event.by }
    case 'released':
      if (!isCapturing(session)) return session
      return mode === 'hud' ? stop({ ...session, heldBy: null }, false) : { ...session, heldBy: null, mode: 'strip' }
    case 'held':
      return isCapturing(session) && mode === 'pending' ? { ...session, mode: 'hud' } : session
    case 'toggled':
      if (isBusy(session, event.targetId)) return session
      return isCapturing(session) ? stop(session, false) : start(event.targetId)
    case 'stopped':
      return stop(session, event.submits)
    case 'opened':
      return { ...session, phase: 'recording' }
    case 'refused':
      if (event.reason === 'model-missing') return { ...IDLE, targetId, phase: 'setup' }
      return fail(session, event.reason === 'engine-unavailable' ? 'unavailable' : 'transcription-failed')
    case 'failed':
      return fail(session, event.error)
    case 'retried':
      if (phase !== 'error' || targetId === null) return session
      if (!session.canRetry) return start(targetId)
      return { ...session, phase: 'transcribing', error: null, canRetry: false }
    case 'ended':
      return IDLE
  }
}

/** Whether a press in this composer must not disturb the session. An error gives way to any new recording. */
const isBusy = ({ targetId, phase }: VoiceSessionState, pressedId: string) =>
  phase === 'transcribing' || (targetId !== null && targetId !== pressedId && phase !== 'error')

const start = (targetId: string): VoiceSessionState => ({ ...IDLE, targetId, phase: 'requesting' })

function stop(session: VoiceSessionState, submits: boolean): VoiceSessionState {
  // While the microphone is still being opened, go on as a tapped recording, which the next tap ends.
  if (session.phase === 'requesting') return { ...session, mode: 'strip' }
  if (session.phase !== 'recording') return session
  return { ...session, phase: 'transcribing', mode: session.mode === 'hud' ? 'hud' : 'strip', heldBy: null, submits }
}

const fail = (session: VoiceSessionState, error: VoiceFailure): VoiceSessionState => ({
  ...session,
  phase: 'error',
  heldBy: null,
  error,
  canRetry: error === 'transcription-failed',
})
