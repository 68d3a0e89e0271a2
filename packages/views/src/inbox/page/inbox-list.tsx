/*
 * Shows notifications in a scrolling, windowed list that is operated by pointer or arrow keys.
 * Arrow keys work on the items array rather than on rendered rows: the next item is found from
 * selectedKey, scrolled into view by computed offsets and then reported through onSelect. Further
 * archive pages are requested near the bottom, by a button, or without user action while the list
 * is empty. Row heights are cached by item id and shared between windowing and scrolling, so both
 * work with the same positions.
 */
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isEditableShortcutTarget, isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  useCallback,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
  type KeyboardEvent,
  type ReactNode,
} from 'react'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { startsOf } from '../../windowing/stack-items.ts'
import { WindowedStack } from '../../windowing/windowed-stack.tsx'
import type { InboxMenuView } from '../menus/use-inbox-item-actions.ts'
import { InboxListItem } from './inbox-list-item.tsx'

/**
 * The estimate given to the windowing. The arrow keys depend on it as well, because a target row
 * may not have been rendered yet.
 */
const ROW_HEIGHT_PX = 64
/**
 * Serves both as the margin of the windowed stack and as the distance from the bottom at which the
 * next page is requested.
 */
const MARGIN_PX = 400
const SCROLL_KEY = 'list'

interface InboxListProps {
  items: readonly InboxItem[]
  view: InboxMenuView
  selectedKey: string | null
  /** Loads the next page of the archive. Undefined if there are no more pages. */
  onLoadMore?: (() => void) | undefined
  loadingMore?: boolean
  loadMoreError?: boolean
  onSelect: (item: InboxItem) => void
  onAction: (id: string) => void
  emptyLabel?: string | undefined
  emptyAction?: ReactNode
  /** Whether to restore the tab's scroll position. */
  scrollRestoration?: boolean
}

/** The list of notifications for narrow windows. The arrow keys reach all rows, including those that aren't rendered. */
export function InboxList(props: InboxListProps) {
  const { items, view, selectedKey, onLoadMore, loadingMore = false, loadMoreError = false, onSelect, onAction } = props
  const scroller = useRef<HTMLDivElement>(null)
  const restore = useRestoredScrollRef(SCROLL_KEY, { disabled: !(props.scrollRestoration ?? true) })
  // One element has to feed two refs: the local one for focus and scrolling, and the one that
  // restores the scroll position. A stable callback keeps React from detaching and reattaching it
  // on every render.
  const attach = useCallback(
    (element: HTMLDivElement | null) => {
      scroller.current = element
      restore(element)
    },
    [restore],
  )
  // A mutable map in state, created once and kept for the life of the component. Changing it
  // doesn't cause a render.
  const [heights] = useState(() => new Map<string, number>())
  const keys = useMemo(() => items.map(({ id }) => id), [items])
  const stack = { keys, heights, estimate: () => ROW_HEIGHT_PX }

  // Scrolling fires often, so a request is skipped while a page is loading. It is also skipped
  // after an error, which leaves the retry to the button, since that calls onLoadMore directly.
  const loadMore = useEffectEvent(() => {
    if (!loadingMore && !loadMoreError) onLoadMore?.()
  })
  const isEmpty = items.length === 0
  const canLoadMore = onLoadMore !== undefined
  // After filtering, a page of the archive can be empty although there are further pages.
  useEffect(() => {
    // Needs loadingMore as a dependency: when a page arrives and the list is still empty, the
    // other two values are unchanged, and without it the chain would stop after one page.
    if (isEmpty && canLoadMore) loadMore()
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- each page that ends empty asks for the next
  }, [isEmpty, canLoadMore, loadingMore])

  const footer = view === 'archived' && onLoadMore && (
    <LoadMore loading={loadingMore} failed={loadMoreError} onLoadMore={onLoadMore} />
  )
  // Has to stay below the hooks above, because they must run in the same order whether or not
  // there are items.
  if (isEmpty) return <EmptyInboxList {...props} footer={footer} />

  const select = (item: InboxItem) => {
    // The clicked row may be unmounted by the windowing later. With the focus on the scroller,
    // arrow keys still reach onKeyDown, and preventScroll keeps the list from jumping.
    scroller.current?.focus({ preventScroll: true })
    onSelect(item)
  }
  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    const hasModifier = event.metaKey || event.ctrlKey || event.altKey || event.shiftKey
    if (step === undefined || event.defaultPrevented || hasModifier) return
    if (isImeComposing(event.nativeEvent) || isEditableShortcutTarget(event.target)) return
    event.preventDefault()
    const current = items.findIndex((item) => inboxRowKey(item) === selectedKey)
    const first = step > 0 ? 0 : items.length - 1
    // With 5 items and no selection, down starts at 0 and up at 4. From 4, down gives 5, which has
    // no item, so the selection stays instead of wrapping around.
    const next = current === -1 ? first : current + step
    const item = items[next]
    if (!item) return
    if (scroller.current) scrollToRow(scroller.current, startsOf(stack), next)
    select(item)
  }
  return (
    <div
      ref={attach}
      role="presentation"
      tabIndex={-1}
      data-tab-scroll-root={SCROLL_KEY}
      onKeyDown={onKeyDown}
      onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) => {
        // With a scrollHeight of 2000 and a clientHeight of 600, the next page is requested once
        // scrollTop exceeds 1000.
        if (scrollTop + clientHeight > scrollHeight - MARGIN_PX) loadMore()
      }}
      className="min-h-0 flex-1 overflow-y-auto pb-2 outline-none [overflow-anchor:none]"
    >
      <WindowedStack {...stack} margin={MARGIN_PX}>
        {(index) => {
          const item = items[index]
          return (
            item && (
              <InboxListItem
                item={item}
                view={view}
                isSelected={inboxRowKey(item) === selectedKey}
                onClick={select}
                onAction={onAction}
              />
            )
          )
        }}
      </WindowedStack>
      {footer}
    </div>
  )
}

function scrollToRow(scroller: HTMLElement, starts: Float64Array, index: number): void {
  // A row ends where the next one starts. For a start of 640 and an end of 704 in a 500 pixel
  // viewport at scrollTop 0, the result is 204, just enough to show the whole row. A visible row
  // causes no scrolling.
  const [start = 0, end = 0] = starts.slice(index, index + 2)
  if (start < scroller.scrollTop) scroller.scrollTop = start
  else if (end > scroller.scrollTop + scroller.clientHeight) scroller.scrollTop = end - scroller.clientHeight
}

/**
 * While onLoadMore is set, the empty text is held back, because a later page may still bring
 * items. Only the footer shows until then.
 */
function EmptyInboxList({ view, onLoadMore, emptyLabel, emptyAction, footer }: InboxListProps & { footer: ReactNode }) {
  const { t } = useT('inbox')
  const text = emptyLabel ?? (view === 'archived' ? t(($) => $.list.archived_empty) : t(($) => $.list.empty))
  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      {!onLoadMore && (
        <div className="flex flex-col items-center gap-3 px-6 py-16 text-center">
          <p className="text-caption text-muted-foreground">{text}</p>
          {emptyAction}
        </div>
      )}
      {footer}
    </div>
  )
}

function LoadMore({ loading, failed, onLoadMore }: { loading: boolean; failed: boolean; onLoadMore: () => void }) {
  const { t } = useT('inbox')
  return (
    <div className="flex flex-col items-center gap-1 py-3">
      {failed && (
        <p role="alert" className="text-caption text-destructive">
          {t(($) => $.errors.archived_load_failed)}
        </p>
      )}
      <Button size="sm" variant="ghost" disabled={loading} onClick={onLoadMore}>
        {loading ? t(($) => $.list.loading_more) : failed ? t(($) => $.list.retry) : t(($) => $.list.load_more)}
      </Button>
    </div>
  )
}
