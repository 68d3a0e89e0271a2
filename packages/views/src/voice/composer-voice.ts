import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { useCallback, useEffect, useId, useRef, type RefObject } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { noteVoiceFocus, registerVoiceTarget, useVoiceState, type VoiceSessionState } from './dictation.ts'
import { voiceInputSupported } from './microphone.ts'
import { useVoiceModels } from './voice-runtime.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'

export interface ComposerVoiceOptions {
  /** Receives the transcribed text. False when it could not be inserted. */
  insert: (text: string) => boolean
  /** Sends what was dictated. Without it, dictation only inserts. */
  submit?: () => void
  /** Opens a composer that is still a plain line. */
  activate?: () => void
  /** What the composer writes for. */
  scope?: string
  /** It is not on the screen now. */
  hidden?: boolean
  disabled?: boolean
}

/** The dictation of one composer. */
export interface ComposerVoice {
  id: string
  /** The composer offers a microphone. */
  available: boolean
  /** While this composer has it. */
  session: VoiceSessionState | null
  /** Another composer is dictated into. */
  busyElsewhere: boolean
  /** A recording runs in the composer's own strip. */
  showStrip: boolean
  /** A press lasts, and its recording shows above the composer. */
  showHud: boolean
  /** The microphone is being pressed. */
  holding: boolean
  /** There is no speech model yet. */
  showSetup: boolean
  canSubmit: boolean
  onFocusCapture: () => void
  /** For the composer's box. */
  rootRef: RefObject<HTMLDivElement | null>
}

/** Makes a composer a place to dictate into. */
export function useComposerVoice(options: ComposerVoiceOptions): ComposerVoice {
  const { scope = '', hidden = false, disabled = false, submit } = options
  // A composer that turns to something else must not receive what was said for the former.
  const id = `${useId()}${scope}`
  const rootRef = useRef<HTMLDivElement>(null)
  const latest = useLatest(options)
  const isEnabled = useVoiceSettingsStore((settings) => settings.enabled)
  const hasEngine = useVoiceModels()?.engineAvailable ?? false
  const available = isEnabled && hasEngine && voiceInputSupported() && !disabled
  const isListening = available && !hidden
  const canSubmit = submit !== undefined
  useEffect(() => {
    if (!isListening) return undefined
    return registerVoiceTarget(id, {
      insert: (text) => latest.current.insert(text),
      submit: canSubmit ? () => latest.current.submit?.() : undefined,
      activate: () => latest.current.activate?.(),
      isShown: () => rootRef.current?.checkVisibility() ?? false,
    })
  }, [id, isListening, canSubmit, latest])

  const session = useVoiceState(useShallow((state) => (isListening && state.targetId === id ? state : null)))
  const busyElsewhere = useVoiceState(
    ({ targetId, phase }) => targetId !== null && targetId !== id && phase !== 'error' && phase !== 'setup',
  )
  const isLive = session !== null && ['requesting', 'recording', 'transcribing'].includes(session.phase)
  return {
    id,
    available,
    session,
    busyElsewhere,
    showStrip: isLive && session.mode === 'strip',
    showHud: isLive && session.mode === 'hud',
    holding: isLive && session.mode !== 'strip',
    showSetup: session?.phase === 'setup',
    canSubmit,
    onFocusCapture: useCallback(() => noteVoiceFocus(id), [id]),
    rootRef,
  }
}
