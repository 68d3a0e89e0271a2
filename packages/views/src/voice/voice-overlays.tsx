import type { ReactNode } from 'react'
import type { ComposerVoice } from './composer-voice.ts'
import { VoiceErrorRow } from './voice-error-row.tsx'
import { VoiceHud } from './voice-hud.tsx'
import { VoiceSetupDialog } from './voice-setup-dialog.tsx'
import { VoiceStrip } from './voice-strip.tsx'

/** The push-to-talk pill, set-up dialog and error line of a composer. The composer's root must be positioned. */
export const VoiceOverlays = ({ voice }: { voice: ComposerVoice }) =>
  voice.available && (
    <>
      <VoiceHud voice={voice} />
      <VoiceSetupDialog voice={voice} />
      <VoiceErrorRow voice={voice} />
    </>
  )

/** A dialog's footer that the recording strip replaces while it shows. */
export const VoiceDialogFooter = ({ voice, children }: { voice: ComposerVoice; children: ReactNode }) => (
  <div className="relative">
    <VoiceHud voice={voice} />
    <VoiceSetupDialog voice={voice} />
    <VoiceErrorRow voice={voice} className="px-5 py-2" />
    {voice.showStrip ? (
      <div className="flex border-t px-5 py-3">
        <VoiceStrip voice={voice} />
      </div>
    ) : (
      children
    )}
  </div>
)
