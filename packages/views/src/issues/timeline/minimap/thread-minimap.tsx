/*
 * Combines the rail and the outline around one piece of state, the id of the previewed landmark.
 * Pointer and focus events go to a `MinimapPreview`, which reports an id back. That id is looked
 * up in the item list, and the landmark found highlights a tick, marks a row and opens the card.
 * Clicks in both lists go through `jump`. Unfolding a resolved thread rebuilds the item list, and
 * with it the rows and ticks.
 */
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
} from 'react'
import { buildItems, type MinimapThread } from './build-items.ts'
import { MinimapOutlineCard } from './minimap-outline-card.tsx'
import { MinimapPreview } from './minimap-preview.ts'
import { MinimapRail } from './minimap-rail.tsx'
import { OutlineRows, type SubIssueCounts } from './outline-rows.tsx'
import { useMinimapTitles } from './use-minimap-titles.ts'

/** With more landmarks than this, ticks of replies would be too small to aim at. */
const MOST_TICKS = 80

interface PageLandmark {
  /** The id of the landmark's element on the page. */
  targetId: string
  onJump: () => void
}

export interface ThreadMinimapProps {
  description: PageLandmark & { title: string }
  subIssues?: (PageLandmark & SubIssueCounts) | undefined
  threads: readonly MinimapThread[]
  scrollContainerEl: HTMLElement | null
  /** Called to scroll to a comment. */
  onJump: (commentId: string) => void
  style?: CSSProperties
}

/** A rail of ticks for the landmarks of an issue's page. Hover and focus open an outline with their titles. */
export function ThreadMinimap(props: ThreadMinimapProps) {
  // The hooks are in the inner component, so a page with nothing but a description runs none of
  // them.
  const { threads, subIssues } = props
  return threads.length > 0 || subIssues ? <Minimap {...props} /> : null
}

function Minimap({ description, subIssues, threads, scrollContainerEl, onJump, style }: ThreadMinimapProps) {
  const { t } = useT('issues')
  const [unfolded, setUnfolded] = useState<readonly string[]>([])
  const [previewId, setPreviewId] = useState<string>()
  // The state initializer gives the component one instance for its whole life, which matters
  // because it holds timers and the attached elements.
  const [preview] = useState(() => new MinimapPreview(setPreviewId))
  useEffect(() => () => preview.stop(), [preview])
  const card = useRef<HTMLDivElement>(null)

  const items = useMemo(
    () => buildItems(description.targetId, subIssues?.targetId, threads, new Set(unfolded)),
    [description.targetId, subIssues?.targetId, threads, unfolded],
  )
  // With 80 items each has a tick. With 81 the replies lose theirs, though the outline still lists
  // them.
  const ticks = useMemo(
    () => (items.length > MOST_TICKS ? items.filter(({ kind }) => kind !== 'reply') : items),
    [items],
  )
  const titles = useMinimapTitles(description.title)

  const shown = previewId === undefined ? undefined : items.find(({ id }) => id === previewId)
  // A reply without a tick highlights the tick of its thread instead.
  const highlightedId = shown?.kind === 'reply' && items.length > MOST_TICKS ? shown.thread.id : shown?.id
  const isGone = previewId !== undefined && !shown
  useEffect(() => {
    // The landmark in the preview no longer exists: its thread was folded, or its comment was deleted.
    if (isGone) preview.close()
  }, [isGone, preview])

  // `jump` reads the current data through `latest` and lists no other dependency, so a changed
  // item list is no reason to hand a new callback to the memoized ticks.
  const latest = useLatest({ items, description, subIssues, onJump, preview })
  const jump = useCallback(
    (id: string, { detail, currentTarget }: MouseEvent<HTMLElement>) => {
      const page = latest.current
      // `detail` counts clicks and is 0 for a click made with the keyboard. After a pointer click,
      // focus is given up so that it does not hold the outline open. The blur starts the closing
      // delay, so `keepOpen` has to come after it.
      if (detail > 0) {
        currentTarget.blur()
        page.preview.keepOpen()
      }
      // An id that has left the list has no kind, and the click does nothing.
      const kind = page.items.find((item) => item.id === id)?.kind
      if (kind === 'description') page.description.onJump()
      else if (kind === 'subIssues') page.subIssues?.onJump()
      else if (kind) page.onJump(id)
    },
    [latest],
  )

  // Brings the previewed row into view with the least scrolling. If the card's top is at 100 and
  // the row's at 80, the list scrolls up by 20. A row that is fully in view does not move the
  // list.
  useLayoutEffect(() => {
    const outline = card.current
    const row = shown && outline?.querySelector(`[data-outline-id="${CSS.escape(shown.id)}"]`)
    // The list must not scroll while the pointer or focus is in it.
    if (!outline || !row || outline.matches(':hover') || outline.contains(document.activeElement)) return
    const [list, box] = [outline.getBoundingClientRect(), row.getBoundingClientRect()]
    if (box.top < list.top) outline.scrollTop -= list.top - box.top
    else if (box.bottom > list.bottom) outline.scrollTop += box.bottom - list.bottom
  }, [shown])

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return
    event.preventDefault()
    event.stopPropagation()
    // Focus inside the card would be lost when the card unmounts, so it moves to a tick first. The
    // thread's id is the fallback for a reply that has no tick.
    if (shown && card.current?.contains(document.activeElement))
      preview.focusTick(shown.thread ? [shown.id, shown.thread.id] : [shown.id])
    // Comes last, because focusing a tick shows its landmark and would open the outline again.
    preview.close()
  }

  return (
    <div
      ref={preview.attachRoot}
      role="presentation"
      style={style}
      onKeyDown={onKeyDown}
      className="pointer-events-none absolute inset-y-0 right-0 z-10 w-5"
    >
      <nav
        aria-label={t(($) => $.detail.quick_jump_label)}
        className="absolute inset-y-6 right-0 flex flex-col justify-center"
      >
        <div
          ref={preview.attachRail}
          role="presentation"
          onPointerMove={({ clientY }) => preview.movePointer(clientY)}
          onPointerLeave={() => preview.movePointer(undefined)}
          onFocus={({ target }) => preview.showAtOnce(target.dataset['itemId'])}
          onBlur={preview.closeSoon}
          className="pointer-events-auto flex max-h-full flex-col overflow-hidden"
        >
          <MinimapRail
            ticks={ticks}
            highlightedId={highlightedId}
            scroller={scrollContainerEl}
            labelOf={titles.labelOf}
            onJump={jump}
          />
        </div>
      </nav>
      <MinimapOutlineCard
        ref={card}
        isOpen={shown !== undefined}
        onPointerEnter={preview.keepOpen}
        onPointerLeave={preview.closeSoon}
        onFocus={preview.keepOpen}
        onBlur={preview.closeSoon}
      >
        <OutlineRows
          {...titles}
          items={items}
          activeId={shown?.id}
          subIssues={subIssues}
          unfolded={unfolded}
          onShow={preview.showAtOnce}
          onJump={jump}
          onToggleReplies={(id) => setUnfolded((held) => toggled([...held], id))}
        />
      </MinimapOutlineCard>
    </div>
  )
}
