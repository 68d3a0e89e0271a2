import { usePresence } from '../../popups/use-presence.ts'
import type { ComposerVoice } from '../../voice/composer-voice.ts'
import { VoiceStrip } from '../../voice/voice-strip.tsx'

/** Shows the controls of a voice recording over the composer's toolbar. */
export function ChatInputVoiceOverlay({ voice }: { voice: ComposerVoice }) {
  const { ref, presence } = usePresence<HTMLDivElement>(voice.showStrip)
  return (
    presence && (
      <div
        ref={ref}
        data-presence={presence}
        className="absolute inset-x-px bottom-px z-10 flex rounded-card bg-surface px-3 py-2 motion-safe:data-[presence=entering]:animate-in motion-safe:data-[presence=entering]:duration-150 motion-safe:data-[presence=entering]:fade-in-0 motion-safe:data-[presence=leaving]:animate-out motion-safe:data-[presence=leaving]:duration-100 motion-safe:data-[presence=leaving]:fade-out-0"
      >
        <VoiceStrip voice={voice} />
      </div>
    )
  )
}
