/*
 * Maps landmarks to ticks and works out three things for each: its label, whether its element is
 * in view within the scroller, and whether it is the highlighted one. Visibility goes by
 * `anchorId` and highlighting by `id`, which differ for comments.
 */
import { useMemo, type MouseEvent } from 'react'
import type { MinimapItem } from './build-items.ts'
import { MinimapTick } from './minimap-tick.tsx'
import type { MinimapTitles } from './use-minimap-titles.ts'
import { useVisibleAnchorIds } from './use-visible-anchor-ids.ts'

interface MinimapRailProps extends Pick<MinimapTitles, 'labelOf'> {
  ticks: readonly MinimapItem[]
  highlightedId: string | undefined
  scroller: HTMLElement | null
  onJump: (id: string, event: MouseEvent<HTMLElement>) => void
}

/** The ticks. Separate, because only they rerender while the page scrolls. */
export function MinimapRail({ ticks, highlightedId, scroller, labelOf, onJump }: MinimapRailProps) {
  const onScreen = useVisibleAnchorIds(
    useMemo(() => ticks.map(({ anchorId }) => anchorId), [ticks]),
    scroller,
  )
  // Kept while the page scrolls, because a label may need the markdown of a comment to be parsed.
  const labels = useMemo(() => ticks.map(labelOf), [ticks, labelOf])
  return ticks.map((item, at) => (
    <MinimapTick
      key={item.id}
      kind={item.kind}
      id={item.id}
      label={labels[at]!}
      isOnScreen={onScreen.has(item.anchorId)}
      isHighlighted={item.id === highlightedId}
      onJump={onJump}
    />
  ))
}
