import { usePresence } from '../../popups/use-presence.ts'
import { VoiceStrip, type ComposerVoice } from '../../voice/composer-voice.tsx'

/** Lays the recording of a dictation over the composer's tools. */
export function ChatInputVoiceOverlay({ voice }: { voice: ComposerVoice }) {
  const { ref, presence } = usePresence<HTMLDivElement>(voice.showStrip)
  return (
    presence && (
      <div
        ref={ref}
        data-presence={presence}
        className="absolute inset-x-0 bottom-0 z-10 motion-safe:data-[presence=entering]:animate-in motion-safe:data-[presence=entering]:duration-150 motion-safe:data-[presence=entering]:fade-in-0 motion-safe:data-[presence=leaving]:animate-out motion-safe:data-[presence=leaving]:duration-100 motion-safe:data-[presence=leaving]:fade-out-0"
      >
        <VoiceStrip voice={voice} />
      </div>
    )
  )
}
