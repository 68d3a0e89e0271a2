import { useT } from '@quorvel/core/lib/use-t.ts'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { Mic } from 'lucide-react'
import { usePresence } from '../popups/use-presence.ts'
import type { ComposerVoice } from './composer-voice.ts'
import { Elapsed, RecDot } from './recording-marks.tsx'
import { Waveform } from './waveform.tsx'

/** A recording that lasts as long as the press, above the composer. */
export function VoiceHud({ voice: { showHud, session } }: { voice: ComposerVoice }) {
  const { t } = useT('editor')
  const { ref, presence } = usePresence<HTMLDivElement>(showHud)
  const phase = session?.phase ?? 'transcribing'
  return (
    <div className="pointer-events-none absolute inset-x-0 bottom-full z-50 mb-3 flex justify-center">
      {presence && (
        <div
          ref={ref}
          role="status"
          data-presence={presence}
          className="flex h-10 items-center gap-2.5 rounded-full bg-[#15171c] px-4 text-label whitespace-nowrap text-[#fdfcf9] shadow-floating motion-safe:data-[presence=entering]:animate-in motion-safe:data-[presence=entering]:duration-150 motion-safe:data-[presence=entering]:fade-in-0 motion-safe:data-[presence=entering]:slide-in-from-bottom-1.5 motion-safe:data-[presence=entering]:zoom-in-95 motion-safe:data-[presence=leaving]:animate-out motion-safe:data-[presence=leaving]:duration-100 motion-safe:data-[presence=leaving]:fade-out-0 motion-safe:data-[presence=leaving]:slide-out-to-bottom-1 motion-safe:data-[presence=leaving]:zoom-out-95"
        >
          {phase === 'recording' ? (
            <>
              <RecDot className="bg-[#ff5a52]" />
              <span className="sr-only">{t(($) => $.voice.recording)}</span>
              <Waveform density="hud" className="w-[86px]" />
              <Elapsed className="opacity-70" />
              <span className="opacity-70">{t(($) => $.voice.release_to_insert)}</span>
            </>
          ) : (
            <>
              <Mic size={16} />
              <ShimmerText className="text-inherit">
                {phase === 'requesting' ? t(($) => $.voice.requesting) : t(($) => $.voice.transcribing)}
              </ShimmerText>
            </>
          )}
        </div>
      )}
    </div>
  )
}
