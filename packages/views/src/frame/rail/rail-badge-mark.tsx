/*
 * Draws a space's badge as either a dot or a number and animates it in and out. `RailBadgeMark`
 * splits the badge into one input for each mark. Each mark then asks `usePresence` whether to stay
 * mounted, and writes the result to `data-presence`, which the shared transition classes select
 * on.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { CappedNumberFlow } from '@quorvel/ui/components/number-flows.tsx'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'
import { usePresence } from '../../popups/use-presence.ts'

/**
 * The `kind` field decides which mark shows. Only a count has a value and a tone.
 */
export type RailBadge = { kind: 'count'; value: number; tone: 'brand' | 'neutral' } | { kind: 'dot' }

const motion = cn(
  'transition-[opacity,scale] motion-reduce:transition-none data-[presence=leaving]:opacity-0',
  'data-[presence=entering]:starting:opacity-0 data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in',
)
/** An outline in the colour of the background, which separates the badge from the icon. */
const edge = 'ring-2 ring-app-shell group-aria-[current=page]/space:ring-(--rail-item-active,var(--sidebar-accent))'

/** The badge at the corner of a space's link. */
export function RailBadgeMark({ badge }: { badge: RailBadge | undefined }) {
  // Both marks are rendered even without a badge. If they were chosen by a condition here, the old
  // mark would unmount at once when the badge changes from a count to a dot, and its leaving
  // transition would not play.
  return (
    <>
      <DotMark isShown={badge?.kind === 'dot'} />
      <CountMark badge={badge?.kind === 'count' ? badge : undefined} />
    </>
  )
}

function DotMark({ isShown }: { isShown: boolean }) {
  const { ref, presence } = usePresence<HTMLSpanElement>(isShown)
  return (
    presence && (
      <span
        ref={ref}
        aria-hidden
        data-presence={presence}
        className={cn(
          'absolute top-1 right-3 size-2 rounded-full bg-warning',
          motion,
          'data-[presence=entering]:starting:scale-50 data-[presence=leaving]:scale-50',
          edge,
        )}
      />
    )
  )
}

function CountMark({ badge }: { badge: Extract<RailBadge, { kind: 'count' }> | undefined }) {
  const { ref, presence } = usePresence<HTMLSpanElement>(badge !== undefined)
  // The badge is already undefined when the mark starts to leave, so the last one is kept. A count
  // of 3 that is cleared still shows 3 in its old tone while it fades out.
  const shown = useLastWhileOpen(badge !== undefined, badge)
  if (!presence || !shown) return null
  return (
    <span
      ref={ref}
      data-presence={presence}
      className={cn(
        'pointer-events-none absolute top-0 right-1 h-4 min-w-4 rounded-full px-1 text-center text-[10px] leading-4 font-medium tabular-nums',
        shown.tone === 'brand' ? 'bg-brand text-brand-foreground' : 'bg-foreground text-background',
        motion,
        'data-[presence=entering]:starting:scale-60 data-[presence=leaving]:scale-60',
        edge,
      )}
    >
      <CappedNumberFlow value={shown.value} />
    </span>
  )
}
