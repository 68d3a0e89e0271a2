import { useT } from '@quorvel/core/lib/use-t.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useCallback, useEffect, useId, useRef, type RefObject } from 'react'
import { toast } from 'sonner'
import { useShallow } from 'zustand/react/shallow'
import { noteVoiceFocus, registerVoiceTarget, useVoiceState, type VoiceTarget } from './dictation.ts'
import { voiceInputSupported } from './microphone.ts'
import { useVoiceModels } from './voice-runtime.ts'
import type { VoiceSessionState } from './voice-session.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'

export interface ComposerVoiceOptions {
  /** Receives the transcribed text. Returns false while the editor is not ready. */
  insert: (text: string) => boolean
  /** Sends the composer. Without it, dictation only inserts. */
  submit?: (() => void) | undefined
  activate: VoiceTarget['activate']
  /** Identifies what the text is written for. A change cancels the session, so that no text reaches the wrong thread. */
  scope?: string
  hidden?: boolean
  disabled?: boolean
  /** The ref of the composer's root element. Pass it if the composer already has one. */
  rootRef?: RefObject<HTMLDivElement | null>
}

/** What a composer shows of dictation. */
export interface ComposerVoice {
  id: string
  available: boolean
  /** Null unless this composer owns the session. */
  session: VoiceSessionState | null
  /** Whether another composer is recording or transcribing. */
  busyElsewhere: boolean
  /** Whether the recording strip replaces the toolbar. */
  showStrip: boolean
  /** Whether the push-to-talk pill is visible above the composer. */
  showHud: boolean
  holding: boolean
  /** Whether the set-up dialog is open, because no speech model is installed. */
  showSetup: boolean
  canSubmit: boolean
  onFocusCapture: () => void
  /** Attach it to the composer's root element. */
  rootRef: RefObject<HTMLDivElement | null>
}

/** Whether dictation is switched on and works on this machine. */
export function useVoiceAvailable(): boolean {
  const isEnabled = useVoiceSettingsStore((settings) => settings.enabled)
  const hasEngine = useVoiceModels()?.engineAvailable ?? false
  return isEnabled && hasEngine && voiceInputSupported()
}

/** Returns a function that offers a dictated text for copying, after its composer has left the page. */
function useTooLateToast() {
  const { t } = useT('editor')
  return (text: string) => {
    const action = text && { action: { label: t(($) => $.voice.copy), onClick: () => void copyText(text) } }
    if (useVoiceSettingsStore.getState().keepHistory !== 'off')
      toast.info(
        t(($) => $.voice.kept),
        { ...action },
      )
    // The toast stays open, because there is no other copy of the text.
    else if (text) toast.info(text, { duration: Infinity, closeButton: true, ...action })
  }
}

/** Registers a composer for dictation while it is shown and dictation is available. */
export function useComposerVoice(options: ComposerVoiceOptions): ComposerVoice {
  const { scope = '', hidden = false, disabled = false, submit } = options
  const id = `${useId()}${scope}`
  const ownRootRef = useRef<HTMLDivElement>(null)
  const { rootRef = ownRootRef } = options
  const latest = useLatest(options)
  const tellTooLate = useLatest(useTooLateToast())
  const available = useVoiceAvailable() && !disabled
  const isListening = available && !hidden
  useEffect(() => {
    if (!isListening) return undefined
    return registerVoiceTarget(id, {
      insert: (text) => latest.current.insert(text),
      canSubmit: () => latest.current.submit !== undefined,
      submit: () => latest.current.submit?.(),
      activate: () => latest.current.activate(),
      isShown: () => rootRef.current?.checkVisibility() ?? false,
      root: () => rootRef.current,
      onTooLate: (text) => tellTooLate.current(text),
    })
  }, [id, isListening, latest, tellTooLate, rootRef])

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
    canSubmit: submit !== undefined,
    onFocusCapture: useCallback(() => noteVoiceFocus(id), [id]),
    rootRef,
  }
}
