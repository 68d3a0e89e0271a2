import type { VoiceHistoryStatus } from '@quorvel/core/desktop/bridge.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { cleanTranscript } from '@quorvel/core/voice/transcript-text.ts'
import { useVoiceSettingsStore, voiceHistoryDays } from '@quorvel/core/voice/voice-settings.ts'
import { create } from 'zustand'
import { VoiceRecorderError, type VoiceFailure } from './microphone.ts'
import type { VoiceClip, VoiceMeter } from './recording.ts'
import { desktopVoiceRuntime, pickVoiceModel, voiceModels, type VoiceRuntime } from './voice-runtime.ts'

/** A longer press is push-to-talk, a shorter one a tap. */
export const HOLD_MS = 350
const INSERT_ATTEMPTS = 20
const INSERT_RETRY_MS = 100

export interface VoiceSessionState {
  /** The composer that receives the text. */
  targetId: string | null
  phase: 'idle' | 'requesting' | 'recording' | 'transcribing' | 'error' | 'setup'
  /** "strip" is a tapped recording, "hud" push-to-talk, and "pending" a press that may still become either. */
  mode: 'strip' | 'hud' | 'pending'
  error: VoiceFailure | null
  /** Whether a retry transcribes the same recording again instead of starting a new one. */
  canRetry: boolean
}

export interface VoiceTarget {
  /** Returns false while the editor is not ready. */
  insert: (text: string) => boolean
  canSubmit: () => boolean
  submit: () => void
  /** Mounts an editor that is created on first use. */
  activate: () => void
  isShown: () => boolean
}

const IDLE: VoiceSessionState = { targetId: null, phase: 'idle', mode: 'strip', error: null, canRetry: false }

export const useVoiceState = create<VoiceSessionState>()(() => IDLE)
/** Separate from the session: it changes twenty times a second, which would rerender every composer. */
export const useVoiceMeter = create<VoiceMeter>()(() => ({ levels: [], elapsedMs: 0 }))

const targets = new Map<string, VoiceTarget>()
let runtime: VoiceRuntime | undefined
const machine = () => (runtime ??= desktopVoiceRuntime())

/** For tests, which have no microphone and no speech engine. */
export const setVoiceRuntime = (next: VoiceRuntime | undefined): void => void (runtime = next)

/** Raised whenever a session starts or ends. An asynchronous step drops its result when the number has changed meanwhile. */
let session = 0
let recording: ReturnType<VoiceRuntime['record']> | undefined
let clip: Blob | undefined
/** Resolves to the clip's id in the history, or to null when it could not be saved. */
let kept: Promise<string | null> | undefined
/** The status last written to the clip's history entry. */
let lastMark: VoiceHistoryStatus | undefined
let submitsAfter = false
let heldBy: 'pointer' | 'keyboard' | null = null
let holdTimer: ReturnType<typeof setTimeout> | undefined
let lastFocused: string | null = null

const state = () => useVoiceState.getState()
const change = (changes: Partial<VoiceSessionState>) => useVoiceState.setState(changes)
const isCapturing = () => state().phase === 'requesting' || state().phase === 'recording'
const modelInUse = () => pickVoiceModel(voiceModels(), useVoiceSettingsStore.getState().modelId)

function endHold(): void {
  heldBy = null
  clearTimeout(holdTimer)
}

function fail(error: VoiceFailure, canRetry = false): void {
  change({ phase: 'error', error, canRetry })
}

const setUp = (targetId: string | null) => useVoiceState.setState({ ...IDLE, targetId, phase: 'setup' }, true)

function mark(status: VoiceHistoryStatus, text?: string): void {
  const { history } = machine() ?? {}
  lastMark = status
  void kept?.then((id) => id !== null && history?.update(id, status, text))
}

async function begin(targetId: string, mode: VoiceSessionState['mode']): Promise<void> {
  const target = targets.get(targetId)
  const voice = machine()
  if (!target || !voice) return
  const model = modelInUse()
  if (!model) {
    endHold()
    setUp(targetId)
    return
  }
  target.activate()
  voice.prepare(model)
  recording?.discard()
  session += 1
  const own = session
  clip = undefined
  kept = undefined
  lastMark = undefined
  submitsAfter = false
  useVoiceMeter.setState({ levels: [], elapsedMs: 0 })
  useVoiceState.setState({ ...IDLE, targetId, phase: 'requesting', mode }, true)
  const started = voice.record({
    onMeter: (meter) => own === session && useVoiceMeter.setState(meter),
    onLimit: () => own === session && void finish(false),
  })
  recording = started
  try {
    await started.start(useVoiceSettingsStore.getState().deviceId)
    if (own === session) change({ phase: 'recording' })
  } catch (error) {
    if (own !== session) return
    recording = undefined
    endHold()
    fail(error instanceof VoiceRecorderError ? error.failure : 'failed')
  }
}

async function finish(submits: boolean): Promise<void> {
  if (!recording || !isCapturing()) return
  if (state().phase === 'requesting') {
    // The microphone is still being opened. Go on as a tapped recording, which the next tap ends.
    change({ mode: 'strip' })
    return
  }
  const finished = recording
  recording = undefined
  endHold()
  submitsAfter = submits
  change({ phase: 'transcribing', mode: state().mode === 'hud' ? 'hud' : 'strip' })
  const own = session
  const result = await finished.finish()
  if (own !== session) return
  if (!result.heardSpeech) {
    if (result.durationMs < HOLD_MS) cancelVoice()
    else fail('no-speech')
    return
  }
  clip = result.blob
  kept = keep(result)
  await transcribe(own)
}

function keep(result: VoiceClip): Promise<string | null> | undefined {
  const days = voiceHistoryDays(useVoiceSettingsStore.getState().keepHistory)
  return machine()
    ?.history?.save(result, days)
    .catch(() => null)
}

async function transcribe(own: number): Promise<void> {
  const voice = machine()
  if (!clip || !voice) return
  const { targetId } = state()
  const model = modelInUse()
  if (!model) {
    mark('failed')
    setUp(targetId)
    return
  }
  const answer = await voice.transcribe(clip, model).catch(() => undefined)
  if (own !== session) return
  if (!answer?.ok) {
    mark('failed')
    if (answer?.reason === 'model-missing') setUp(targetId)
    else if (answer?.reason === 'engine-unavailable') fail('unavailable')
    else fail('transcription-failed', true)
    return
  }
  const text = cleanTranscript(answer.text)
  if (text === '') {
    mark('failed')
    fail('no-speech')
    return
  }
  mark('done', text)
  deliver(own, text, INSERT_ATTEMPTS)
}

/** Retries because a composer that was just activated may still be mounting its editor. */
function deliver(own: number, text: string, attemptsLeft: number): void {
  if (own !== session) return
  const target = targets.get(state().targetId ?? '')
  if (!target) cancelVoice()
  else if (target.insert(text)) {
    const submits = submitsAfter
    clip = undefined
    submitsAfter = false
    useVoiceState.setState(IDLE, true)
    if (submits) target.submit()
  } else if (attemptsLeft > 0) setTimeout(() => deliver(own, text, attemptsLeft - 1), INSERT_RETRY_MS)
  else fail('transcription-failed', true)
}

const isBusyElsewhere = (targetId: string) => {
  const { phase, targetId: owner } = state()
  return owner !== null && owner !== targetId && phase !== 'error'
}

/** Call when the microphone button or the shortcut is pressed. The release is noticed here. */
export function pressVoice(targetId: string, by: 'pointer' | 'keyboard' = 'pointer'): void {
  const { phase, mode } = state()
  if (phase === 'setup' || phase === 'transcribing' || isBusyElsewhere(targetId)) return
  if (isCapturing()) {
    if (mode === 'strip' && !heldBy) void finish(false)
    return
  }
  heldBy = by
  const { activation } = useVoiceSettingsStore.getState()
  void begin(targetId, activation === 'hold' ? 'hud' : activation === 'toggle' ? 'strip' : 'pending')
  if (activation !== 'auto') return
  clearTimeout(holdTimer)
  holdTimer = setTimeout(() => {
    if (heldBy && isCapturing() && state().mode === 'pending') change({ mode: 'hud' })
  }, HOLD_MS)
}

function releaseVoice(): void {
  endHold()
  if (!isCapturing()) return
  const { mode } = state()
  if (mode === 'hud') void finish(false)
  else if (mode === 'pending') change({ mode: 'strip' })
}

/** For presses that can't be held: Enter on the microphone button, or the start button of the set-up dialog. */
export function toggleVoice(targetId: string): void {
  if (isBusyElsewhere(targetId) || state().phase === 'transcribing') return
  if (isCapturing()) void finish(false)
  else void begin(targetId, 'strip')
}

export const stopVoice = (submits: boolean): void => void finish(submits)

export function retryVoice(): void {
  const { phase, targetId, canRetry } = state()
  if (phase !== 'error' || targetId === null) return
  if (!canRetry || !clip) {
    void begin(targetId, 'strip')
    return
  }
  mark('transcribing')
  session += 1
  change({ phase: 'transcribing', error: null, canRetry: false })
  void transcribe(session)
}

export function cancelVoice(): void {
  // An entry left as "transcribing" could never be transcribed again. One whose text is only waiting for its editor stays "done".
  if (state().phase === 'transcribing' && lastMark !== 'done') mark('failed')
  session += 1
  recording?.discard()
  recording = undefined
  clip = undefined
  endHold()
  useVoiceState.setState(IDLE, true)
}

export const noteVoiceFocus = (targetId: string): void => void (lastFocused = targetId)

function targetOfShortcut(): string | null {
  if (isCapturing()) return state().targetId
  if (lastFocused !== null && targets.get(lastFocused)?.isShown()) return lastFocused
  const shown = [...targets].filter(([, target]) => target.isShown())
  return shown.length === 1 ? shown[0]![0] : null
}

/** Enter on a focused button of the strip activates that button instead of sending. */
const isOnButton = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[data-slot=voice-strip] button') !== null

function onKeyDown(event: KeyboardEvent): void {
  const consume = () => {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const { phase, mode, targetId } = state()
  if (event.key === 'Escape' && (isCapturing() || phase === 'transcribing')) {
    consume()
    cancelVoice()
    return
  }
  const sends = event.key === 'Enter' && !event.shiftKey && !isImeComposing(event) && !isOnButton(event.target)
  if (sends && phase === 'recording' && mode === 'strip' && heldBy !== 'keyboard') {
    consume()
    void finish(targets.get(targetId ?? '')?.canSubmit() ?? false)
    return
  }
  const chord = getShortcut('voiceInput')
  if (!chord || !shortcutMatchesEvent(chord, event)) return
  consume()
  if (event.repeat) return
  const target = targetOfShortcut()
  if (target !== null) pressVoice(target, 'keyboard')
}

/** Any key of the chord may be released first, so every keyup ends a hold by keyboard. */
const onKeyUp = () => {
  if (heldBy === 'keyboard') releaseVoice()
}

const onPointerUp = () => {
  if (heldBy === 'pointer') releaseVoice()
}

const onBlur = () => {
  if (heldBy) releaseVoice()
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

/** Makes a composer available for dictation. The returned function unregisters it and cancels its session. */
export function registerVoiceTarget(id: string, target: VoiceTarget): () => void {
  if (targets.size === 0) stopListening = listen()
  targets.set(id, target)
  return () => {
    if (targets.get(id) !== target) return
    targets.delete(id)
    if (lastFocused === id) lastFocused = null
    if (state().targetId === id) cancelVoice()
    if (targets.size === 0) stopListening()
  }
}

/** Transcribes a recording from the history. Null when no model is installed, when it fails or when it gives no text. */
export async function transcribeVoiceClip(audio: Blob): Promise<string | null> {
  const [voice, model] = [machine(), modelInUse()]
  if (!voice || !model) return null
  const answer = await voice.transcribe(audio, model).catch(() => undefined)
  return (answer?.ok && cleanTranscript(answer.text)) || null
}
