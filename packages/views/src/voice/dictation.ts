import { addRunningWrite } from '@quorvel/core/api/running-writes.ts'
import type { VoiceHistoryStatus, VoiceTranscribeResult } from '@quorvel/core/desktop/bridge.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { cleanTranscript } from '@quorvel/core/voice/transcript-text.ts'
import { useVoiceSettingsStore, voiceHistoryDays } from '@quorvel/core/voice/voice-settings.ts'
import { create } from 'zustand'
import { VoiceRecorderError } from './microphone.ts'
import type { VoiceMeter } from './recording.ts'
import { desktopVoiceRuntime, pickVoiceModel, voiceModels, type VoiceRuntime } from './voice-runtime.ts'
import { IDLE, isCapturing, nextSession, type VoiceEvent, type VoiceSessionState } from './voice-session.ts'

/** A longer press is push-to-talk, a shorter one a tap. */
export const HOLD_MS = 350
const INSERT_ATTEMPTS = 20
const INSERT_RETRY_MS = 100

export interface VoiceTarget {
  /** Returns false while the editor is not ready. */
  insert: (text: string) => boolean
  canSubmit: () => boolean
  submit: () => void
  /** Focuses the editor. Called when a recording starts and ends, because Enter and Escape control it only from within the composer. */
  activate: () => void
  isShown: () => boolean
  /** The composer's root element. */
  root: () => Element | null
  /** Called with the text if the composer has left the page before the recording was transcribed. */
  onTooLate: (text: string) => void
}

export const useVoiceState = create<VoiceSessionState>()(() => IDLE)
/** Separate from the session: it changes twenty times a second, which would rerender every composer. */
export const useVoiceMeter = create<VoiceMeter>()(() => ({ levels: [], elapsedMs: 0 }))

const targets = new Map<string, VoiceTarget>()
let runtime: VoiceRuntime | undefined
const getRuntime = () => (runtime ??= desktopVoiceRuntime())

/** For tests, which have no microphone and no speech engine. */
export const setVoiceRuntime = (next: VoiceRuntime | undefined): void => void (runtime = next)

/** One recording, and what it has led to so far. */
interface Take {
  recorder: ReturnType<VoiceRuntime['record']>
  /** The composer, which can be gone by the time the text arrives. */
  target: VoiceTarget
  clip?: Blob
  /** Resolves to the clip's id in the history, or to null when it could not be saved. */
  savedAs?: Promise<string | null> | undefined
  /** The status of the clip's history entry. */
  status?: VoiceHistoryStatus
}

/** An asynchronous step drops its result when this is no longer the take that it began with. */
let take: Take | undefined
let lastFocused: string | null = null

const state = () => useVoiceState.getState()
const modelInUse = () => pickVoiceModel(voiceModels(), useVoiceSettingsStore.getState().modelId)

/** Every change of the session goes through here. Entering a phase starts its work. */
function send(event: VoiceEvent): void {
  const before = state()
  const next = nextSession(before, event)
  useVoiceState.setState(next, true)
  if (next.phase === before.phase) return
  if (next.phase === 'requesting') void begin(next.targetId)
  else if (next.phase === 'transcribing' && take) {
    // Focuses the editor now and not when the text arrives, because the person can be typing elsewhere by then.
    targets.get(next.targetId ?? '')?.activate()
    addRunningWrite(take.clip ? transcribe(take, take.clip) : finish(take))
  } else if (next.phase === 'idle') {
    take?.recorder.discard()
    take = undefined
  }
}

async function begin(targetId: string | null): Promise<void> {
  const target = targets.get(targetId ?? '')
  const voice = getRuntime()
  const model = modelInUse()
  if (!target || !voice) return send({ is: 'ended' })
  if (!model) return send({ is: 'refused', reason: 'model-missing' })
  target.activate()
  voice.prepare(model)
  useVoiceMeter.setState({ levels: [], elapsedMs: 0 })
  const recorder = voice.record({
    onMeter: (meter) => own === take && useVoiceMeter.setState(meter),
    onLimit: () => own === take && stopVoice(false),
  })
  const own: Take = { recorder, target }
  take = own
  setTimeout(() => own === take && send({ is: 'held' }), HOLD_MS)
  try {
    await recorder.start(useVoiceSettingsStore.getState().deviceId)
    if (own === take) send({ is: 'opened' })
  } catch (error) {
    if (own === take) send({ is: 'failed', error: error instanceof VoiceRecorderError ? error.failure : 'failed' })
  }
}

async function finish(own: Take): Promise<void> {
  const recorded = await own.recorder.finish()
  if (own !== take) return
  if (!recorded.heardSpeech) {
    const isAccident = recorded.durationMs < HOLD_MS
    return send(isAccident ? { is: 'ended' } : { is: 'failed', error: 'no-speech' })
  }
  const days = voiceHistoryDays(useVoiceSettingsStore.getState().keepHistory)
  own.clip = recorded.blob
  own.status = 'transcribing'
  own.savedAs = getRuntime()
    ?.history?.save(recorded, days)
    .catch(() => null)
  await transcribe(own, own.clip)
}

async function transcribe(own: Take, clip: Blob): Promise<void> {
  const answer = await requestText(clip)
  if (own !== take) return
  if (answer.ok && answer.text !== '') {
    mark(own, 'done', answer.text)
    return deliver(own, answer.text, INSERT_ATTEMPTS)
  }
  mark(own, 'failed')
  if (!targets.has(state().targetId!)) return endWithoutTarget(own, '')
  send(answer.ok ? { is: 'failed', error: 'no-speech' } : { is: 'refused', reason: answer.reason })
}

async function requestText(clip: Blob): Promise<VoiceTranscribeResult> {
  const model = modelInUse()
  if (!model) return { ok: false, reason: 'model-missing' }
  const answer = await getRuntime()
    ?.transcribe(clip, model)
    .catch(() => undefined)
  if (!answer?.ok) return answer ?? { ok: false, reason: 'failed' }
  return { ok: true, text: cleanTranscript(answer.text) }
}

function endWithoutTarget({ target }: Take, text: string): void {
  target.onTooLate(text)
  send({ is: 'ended' })
}

/** Retries because a composer that was just activated may still be mounting its editor. */
function deliver(own: Take, text: string, attemptsLeft: number): void {
  if (own !== take) return
  const { targetId, submits } = state()
  const target = targets.get(targetId ?? '')
  if (!target) endWithoutTarget(own, text)
  else if (target.insert(text)) {
    send({ is: 'ended' })
    if (submits) target.submit()
  } else if (attemptsLeft > 0) setTimeout(() => deliver(own, text, attemptsLeft - 1), INSERT_RETRY_MS)
  else send({ is: 'failed', error: 'transcription-failed' })
}

function mark(own: Take, status: VoiceHistoryStatus, text?: string): void {
  const { history } = getRuntime() ?? {}
  own.status = status
  void own.savedAs?.then((id) => id !== null && history?.update(id, status, text))
}

/** Call when the microphone button or the shortcut is pressed. The release is noticed here. */
export function pressVoice(targetId: string, by: 'pointer' | 'keyboard' = 'pointer'): void {
  const { activation } = useVoiceSettingsStore.getState()
  send({ is: 'pressed', targetId, by, activation })
}

/** For presses that can't be held: Enter on the microphone button, or the start button of the set-up dialog. */
export const toggleVoice = (targetId: string): void => send({ is: 'toggled', targetId })

export const stopVoice = (submits: boolean): void => send({ is: 'stopped', submits })

export function retryVoice(): void {
  if (take && state().canRetry) mark(take, 'transcribing')
  send({ is: 'retried' })
}

export function cancelVoice(): void {
  // An entry left as "transcribing" could never be transcribed again. One whose text waits for its editor stays "done".
  if (take?.status === 'transcribing') mark(take, 'failed')
  send({ is: 'ended' })
}

export const noteVoiceFocus = (targetId: string): void => void (lastFocused = targetId)

function targetOfShortcut(): string | null {
  if (isCapturing(state())) return state().targetId
  if (lastFocused !== null && targets.get(lastFocused)?.isShown()) return lastFocused
  const shown = [...targets].filter(([, target]) => target.isShown())
  return shown.length === 1 ? shown[0]![0] : null
}

/** Enter on a focused button of the strip activates that button instead of sending. */
const isOnButton = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[data-slot=voice-strip] button') !== null

/** Whether a key was pressed in the composer that is recording. */
const isInComposer = ({ target }: KeyboardEvent) => take?.target.root()?.contains(target as Node) ?? false

function onKeyDown(event: KeyboardEvent): void {
  const consume = () => {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const { phase, mode, heldBy, targetId } = state()
  const isBusy = isCapturing(state()) || phase === 'transcribing'
  if (event.key === 'Escape' && isBusy && isInComposer(event)) {
    consume()
    cancelVoice()
    return
  }
  const sends = event.key === 'Enter' && !event.shiftKey && !isImeComposing(event) && !isOnButton(event.target)
  if (sends && phase === 'recording' && mode === 'strip' && heldBy !== 'keyboard' && isInComposer(event)) {
    consume()
    stopVoice(targets.get(targetId ?? '')?.canSubmit() ?? false)
    return
  }
  const chord = getShortcut('voiceInput')
  if (!chord || !shortcutMatchesEvent(chord, event)) return
  consume()
  if (event.repeat) return
  const target = targetOfShortcut()
  if (target !== null) pressVoice(target, 'keyboard')
}

const releaseVoice = () => send({ is: 'released' })

/** Any key of the chord may be released first, so every keyup ends a hold by keyboard. */
const onKeyUp = () => {
  if (state().heldBy === 'keyboard') releaseVoice()
}

const onPointerUp = () => {
  if (state().heldBy === 'pointer') releaseVoice()
}

const onBlur = () => {
  if (state().heldBy) releaseVoice()
}

/** Keys are handled in the capture phase, before the editor can react to them. */
function listen(): () => void {
  const own = new AbortController()
  const options = { capture: true, signal: own.signal }
  window.addEventListener('keydown', onKeyDown, options)
  window.addEventListener('keyup', onKeyUp, options)
  // Not on the button: the recording strip can replace it while it is pressed.
  window.addEventListener('pointerup', onPointerUp, options)
  window.addEventListener('pointercancel', onPointerUp, options)
  window.addEventListener('blur', onBlur, { signal: own.signal })
  return () => own.abort()
}
let stopListening = () => {}

/**
 * Makes a composer available for dictation. The returned function unregisters it. A recording
 * for it is still transcribed, and `onTooLate` gets the text if the composer isn't mounted again by then.
 */
export function registerVoiceTarget(id: string, target: VoiceTarget): () => void {
  if (targets.size === 0) stopListening = listen()
  targets.set(id, target)
  return () => {
    if (targets.get(id) !== target) return
    targets.delete(id)
    if (lastFocused === id) lastFocused = null
    if (state().targetId === id) {
      stopVoice(false)
      if (state().phase !== 'transcribing') cancelVoice()
    }
    if (targets.size === 0) stopListening()
  }
}

/** Transcribes a recording from the history. Null when no model is installed, when it fails or when it gives no text. */
export async function transcribeVoiceClip(audio: Blob): Promise<string | null> {
  const answer = await requestText(audio)
  return (answer.ok && answer.text) || null
}
