import { useT } from '@quorvel/core/lib/use-t.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Mic } from 'lucide-react'
import { ActionShortcutKeycaps } from '../layout/keycaps/action-shortcut-keycaps.tsx'
import type { ComposerVoice } from './composer-voice.ts'
import { noteVoiceFocus, pressVoice, releaseVoice, toggleVoice } from './dictation.ts'
import { LevelBars } from './level-bars.tsx'
import { keepFocusInComposer } from './recording-marks.tsx'

const LABELS = { auto: 'tap_or_hold', toggle: 'dictate', hold: 'hold_to_talk' } as const

/** Tap it, or hold it, and speak. */
export function VoiceMicButton({ voice }: { voice: ComposerVoice }) {
  const { t } = useT('editor')
  const activation = useVoiceSettingsStore((settings) => settings.activation)
  if (!voice.available) return null
  const { id, busyElsewhere, session, holding } = voice
  const isPressed = holding && session?.phase !== 'transcribing'
  return (
    <IconButton
      label={t(($) => $.voice[LABELS[activation]])}
      shortcut={<ActionShortcutKeycaps action="voiceInput" />}
      disabled={busyElsewhere}
      aria-pressed={isPressed}
      className="touch-none aria-pressed:bg-brand-wash aria-pressed:text-brand"
      onMouseDown={keepFocusInComposer}
      onPointerDown={(event) => {
        if (event.button !== 0) return
        // The caret stays in the text, and the release comes here wherever the pointer ends.
        event.preventDefault()
        event.currentTarget.setPointerCapture(event.pointerId)
        noteVoiceFocus(id)
        pressVoice(id)
      }}
      onPointerUp={releaseVoice}
      onPointerCancel={releaseVoice}
      onClick={({ detail }) => {
        // Keys and assistive technology press without a pointer.
        if (detail === 0) toggleVoice(id)
      }}
    >
      {isPressed && session?.phase === 'recording' ? <LevelBars /> : <Mic size={16} />}
    </IconButton>
  )
}
