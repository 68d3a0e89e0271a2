/*
 * Shows the state of a push-to-talk dictation in a floating pill. VoiceHud copies the session's
 * phase into its own state and HudContent renders from that copy, so the pill still has something
 * to show when the session has moved on. After each render of VoiceHud, useAnimatedWidth compares
 * the pill's width with the one before and animates the difference.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { Mic } from 'lucide-react'
import { useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { usePresence } from '../popups/use-presence.ts'
import type { ComposerVoice } from './composer-voice.ts'
import { Elapsed, RecDot } from './recording-marks.tsx'
import type { VoiceSessionState } from './voice-session.ts'
import { Waveform } from './waveform.tsx'

type Phase = VoiceSessionState['phase']

/** The pill that floats above a composer during push-to-talk. */
export function VoiceHud({ voice: { showHud, session } }: { voice: ComposerVoice }) {
  // The element stays mounted while `presence` is 'leaving', so it outlives `showHud` and the exit
  // animation can play.
  const { ref, presence } = usePresence<HTMLDivElement>(showHud)
  // The pill keeps its last content while it fades out.
  const [phase, setPhase] = useState<Phase>('requesting')
  // Setting state during render makes React render again before it shows the old phase. The
  // comparison with `phase` ends this after one extra pass, and without it the component would
  // loop.
  if (showHud && session && session.phase !== phase) setPhase(session.phase)
  useAnimatedWidth(ref)
  return (
    <div className="pointer-events-none absolute inset-x-0 bottom-full z-50 mb-3 flex justify-center">
      {presence && (
        <div
          ref={ref}
          role="status"
          data-presence={presence}
          className="flex h-10 items-center justify-center overflow-hidden rounded-full bg-[#15171c] px-4 text-label whitespace-nowrap text-[#fdfcf9] shadow-floating motion-safe:data-[presence=entering]:animate-in motion-safe:data-[presence=entering]:duration-150 motion-safe:data-[presence=entering]:fade-in-0 motion-safe:data-[presence=entering]:slide-in-from-bottom-1.5 motion-safe:data-[presence=entering]:zoom-in-95 motion-safe:data-[presence=leaving]:animate-out motion-safe:data-[presence=leaving]:duration-100 motion-safe:data-[presence=leaving]:fade-out-0 motion-safe:data-[presence=leaving]:slide-out-to-bottom-1 motion-safe:data-[presence=leaving]:zoom-out-95"
        >
          <span
            key={phase}
            className="flex flex-none items-center gap-2.5 motion-safe:animate-in motion-safe:duration-[120ms] motion-safe:fade-in-0"
          >
            <HudContent phase={phase} />
          </span>
        </div>
      )}
    </div>
  )
}

function HudContent({ phase }: { phase: Phase }) {
  const { t } = useT('editor')
  if (phase === 'recording')
    return (
      <>
        <RecDot className="bg-[#ff5a52]" />
        <span className="sr-only">{t(($) => $.voice.recording)}</span>
        <Waveform density="hud" className="w-[86px]" />
        <Elapsed className="opacity-70" />
        <span className="opacity-70">{t(($) => $.voice.release_to_insert)}</span>
      </>
    )
  // Any phase but 'recording' gets the microphone icon, and only 'requesting' has a text of its
  // own.
  return (
    <>
      <Mic size={16} />
      <ShimmerText className="text-inherit">
        {phase === 'requesting' ? t(($) => $.voice.requesting) : t(($) => $.voice.transcribing)}
      </ShimmerText>
    </>
  )
}

/** Animates the element from its former width when its content changes. CSS has no transition between automatic widths. */
function useAnimatedWidth(ref: RefObject<HTMLElement | null>): void {
  const formerWidth = useRef<number>(undefined)
  // Has no dependency list because any render may change the content. A layout effect runs before
  // the browser paints, so the new width doesn't flash up before the animation starts.
  useLayoutEffect(() => {
    const element = ref.current
    const [before, now] = [formerWidth.current, element?.offsetWidth]
    // Stored before the early return, so a render without the pill resets it to undefined. The
    // next pill then appears at its own width instead of growing from the last one's.
    formerWidth.current = now
    if (!element || before === undefined || before === now || prefersReducedMotion()) return
    const timing = { duration: UI_MOTION_DURATION.standard * 1000, easing: UI_EASE_OUT_CSS }
    element.animate({ width: [`${before}px`, `${now}px`] }, timing)
  })
}
