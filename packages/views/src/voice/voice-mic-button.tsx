/*
 * Renders the composer's microphone button, which accepts two kinds of input. A pointer press goes
 * to pressVoice as soon as the button is down, and a click without a pointer goes to toggleVoice.
 * Keeping them apart stops one mouse click from being handled twice.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Mic } from 'lucide-react'
import { ActionShortcutKeycaps } from '../layout/keycaps/action-shortcut-keycaps.tsx'
import type { ComposerVoice } from './composer-voice.ts'
import { noteVoiceFocus, pressVoice, toggleVoice } from './dictation.ts'
import { LevelBars } from './level-bars.tsx'

const LABELS = { auto: 'tap_or_hold', toggle: 'dictate', hold: 'hold_to_talk' } as const

/** Starts dictation by a tap, or records for as long as it is held. */
export function VoiceMicButton({ voice, size = 'default' }: { voice: ComposerVoice; size?: 'default' | 'sm' }) {
  const { t } = useT('editor')
  const activation = useVoiceSettingsStore((settings) => settings.activation)
  // Must stay below the hooks, because React needs the same hooks in each render.
  if (!voice.available) return null
  const { id, busyElsewhere, session, holding } = voice
  // The button stops looking pressed once transcription begins, even if `holding` is still true.
  const isPressed = holding && session?.phase !== 'transcribing'
  // `touch-none` keeps the browser from taking a held finger for a scroll, which would cancel the
  // pointer during the hold.
  return (
    <IconButton
      label={t(($) => $.voice[LABELS[activation]])}
      shortcut={<ActionShortcutKeycaps action="voiceInput" />}
      size={size === 'sm' ? 'icon-xs' : 'icon-sm'}
      disabled={busyElsewhere}
      aria-pressed={isPressed}
      className="touch-none aria-pressed:bg-brand-wash aria-pressed:text-brand"
      onPointerDown={(event) => {
        // Only the primary button records, so a right click does not.
        if (event.button !== 0) return
        event.preventDefault()
        // Also reports a release outside the window.
        event.currentTarget.setPointerCapture(event.pointerId)
        noteVoiceFocus(id)
        pressVoice(id)
      }}
      onClick={({ detail }) => {
        // Clicks made by the keyboard or assistive technology have no pointer press.
        if (detail === 0) toggleVoice(id)
      }}
    >
      {isPressed && session?.phase === 'recording' ? <LevelBars /> : <Mic size={size === 'sm' ? 14 : 16} />}
    </IconButton>
  )
}
