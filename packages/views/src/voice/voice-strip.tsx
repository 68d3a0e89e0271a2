/*
 * Renders one of three rows for a tapped recording, chosen by the session's phase. While the
 * microphone is being requested there is just a cancel button and a label, because nothing has
 * been recorded that could be inserted. While recording, the elapsed time and waveform appear with
 * the buttons that stop it. While transcribing, the row has no buttons at all. The keycaps are
 * labels: this component handles clicks, not keys.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { SubmitButton } from '@quorvel/ui/components/submit-button.tsx'
import { Check, Mic, X } from 'lucide-react'
import { ActionShortcutKeycaps } from '../layout/keycaps/action-shortcut-keycaps.tsx'
import { ShortcutKeycaps } from '../layout/keycaps/shortcut-keycaps.tsx'
import type { ComposerVoice } from './composer-voice.ts'
import { cancelVoice, stopVoice } from './dictation.ts'
import { Elapsed, RecDot } from './recording-marks.tsx'
import { Waveform } from './waveform.tsx'

/** Shows a tapped recording in place of the composer's toolbar. */
export function VoiceStrip({ voice: { showStrip, session, canSubmit } }: { voice: ComposerVoice }) {
  // Stays above the early return, because React needs the same hooks in the same order on each
  // render.
  const { t } = useT('editor')
  if (!showStrip) return null
  // Announced through aria-live, since the buttons vanish and leave nothing else to tell a screen
  // reader that the recording ended.
  if (session?.phase === 'transcribing')
    return (
      <div data-slot="voice-strip" aria-live="polite" className="flex h-8 flex-1 items-center gap-2 text-label">
        <Mic size={16} className="text-muted-foreground" />
        <ShimmerText>{t(($) => $.voice.transcribing)}</ShimmerText>
      </div>
    )
  // Any phase other than 'requesting' gets the recording controls here. Both stop buttons call
  // stopVoice: the check mark passes false, the submit button true, and the latter is shown only
  // if canSubmit allows it. The waveform combines w-0 with flex-1 to fill the remaining space
  // instead of claiming the canvas's own default width.
  return (
    <div data-slot="voice-strip" className="flex h-8 min-w-0 flex-1 items-center gap-2 text-label">
      <IconButton
        label={t(($) => $.voice.cancel)}
        shortcut={<ShortcutKeycaps shortcut={createShortcutChord('Escape')} decorative />}
        onClick={cancelVoice}
      >
        <X size={16} />
      </IconButton>
      {session?.phase === 'requesting' ? (
        <span className="flex-1">
          <ShimmerText>{t(($) => $.voice.requesting)}</ShimmerText>
        </span>
      ) : (
        <>
          <span role="status" className="flex items-center gap-2">
            <RecDot />
            <span className="sr-only">{t(($) => $.voice.recording)}</span>
            <Elapsed className="text-muted-foreground" />
          </span>
          <Waveform density="strip" className="w-0 flex-1 text-muted-foreground" />
          <IconButton
            label={t(($) => $.voice.insert)}
            shortcut={<ActionShortcutKeycaps action="voiceInput" />}
            onClick={() => stopVoice(false)}
          >
            <Check size={16} />
          </IconButton>
          {canSubmit && (
            <SubmitButton
              ariaLabel={t(($) => $.voice.send)}
              tooltip={
                <>
                  {t(($) => $.voice.send)}
                  <ShortcutKeycaps shortcut={createShortcutChord('Enter')} decorative />
                </>
              }
              onClick={() => stopVoice(true)}
            />
          )}
        </>
      )}
    </div>
  )
}
