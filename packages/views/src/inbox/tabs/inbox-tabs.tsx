import type { InboxTab } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { useMediaQuery } from '@quorvel/ui/hooks/use-media-query.ts'
import { UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { AlarmClock, Archive, Inbox, type LucideIcon } from 'lucide-react'
import { useRef, useState, type KeyboardEvent } from 'react'
import { useTabSwitchMotion } from './use-tab-switch-motion.ts'

const TABS: readonly { id: InboxTab; icon: LucideIcon }[] = [
  { id: 'inbox', icon: Inbox },
  { id: 'snoozed', icon: AlarmClock },
  { id: 'archived', icon: Archive },
]

export const INBOX_TAB_ICONS = Object.fromEntries(TABS.map(({ id, icon }) => [id, icon])) as Record<
  InboxTab,
  LucideIcon
>

export function useInboxTabNames(): Record<InboxTab, string> {
  const { t } = useT('inbox')
  return {
    inbox: t(($) => $.page.title),
    snoozed: t(($) => $.list.snoozed_title),
    archived: t(($) => $.list.archived_title),
  }
}

interface InboxTabsProps {
  tab: InboxTab
  onSelect: (tab: InboxTab) => void
  /** Called when a tab that isn't open is hovered or focused. */
  onPrefetch?: (tab: InboxTab) => void
  unread: number
  snoozed: number
  /** Whether the section below the tabs is expanded. */
  expanded?: boolean
  /** In a section, only the open tab shows its name, because there is little space. */
  size?: 'section' | 'page'
  className?: string
}

/** The tabs for new, snoozed and archived notifications. */
export function InboxTabs({
  tab: openTab,
  onSelect,
  onPrefetch,
  unread,
  snoozed,
  expanded,
  size = 'section',
  className,
}: InboxTabsProps) {
  const names = useInboxTabNames()
  const isSection = size === 'section'
  const list = useRef<HTMLDivElement>(null)
  const highlight = useRef<HTMLSpanElement>(null)
  const [folding, setFolding] = useState<InboxTab | null>(null)
  const seconds = useMediaQuery('(prefers-reduced-motion: reduce)') ? 0 : UI_MOTION_DURATION.standard
  useTabSwitchMotion(list, highlight, openTab, isSection, seconds, setFolding)

  const step = (event: KeyboardEvent) => {
    const by = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    if (by === undefined) return
    event.preventDefault()
    const index = TABS.findIndex(({ id }) => id === openTab)
    const next = TABS[(index + by + TABS.length) % TABS.length]
    if (!next) return
    onSelect(next.id)
    list.current?.querySelector<HTMLElement>(`[data-inbox-tab=${next.id}]`)?.focus()
  }
  const counts: Record<InboxTab, number> = { inbox: unread, snoozed, archived: 0 }
  return (
    // oxlint-disable-next-line jsx-a11y/interactive-supports-focus -- its tabs have the focus
    <div
      ref={list}
      role="tablist"
      aria-label={names.inbox}
      onKeyDown={step}
      className={cn('relative isolate flex min-w-0 items-center gap-0.5', className)}
    >
      {isSection && (
        <span ref={highlight} aria-hidden className="absolute inset-y-0 -z-1 rounded-button-sm bg-accent" />
      )}
      {TABS.map(({ id, icon: Icon }) => {
        const isOpen = id === openTab
        const [name, count] = [names[id], counts[id]]
        const figure = count > 0 && (
          <span className={cn('tabular-nums', id === 'inbox' ? 'text-brand' : 'text-faint-foreground')}>{count}</span>
        )
        const button = (
          <button
            key={id}
            type="button"
            role="tab"
            data-inbox-tab={id}
            aria-selected={isOpen}
            aria-expanded={isOpen ? expanded : undefined}
            aria-label={isSection && !isOpen ? (count > 0 ? `${name} · ${count}` : name) : undefined}
            tabIndex={isOpen ? 0 : -1}
            onClick={() => onSelect(id)}
            {...(!isOpen && { onPointerEnter: () => onPrefetch?.(id), onFocus: () => onPrefetch?.(id) })}
            className={cn(
              'flex h-6 items-center gap-1 overflow-clip rounded-button-sm px-1.5 text-caption font-medium whitespace-nowrap text-muted-foreground hover:text-foreground aria-selected:text-foreground',
              isSection
                ? isOpen || folding === id
                  ? 'min-w-0'
                  : 'flex-none'
                : 'h-7 px-2.5 text-label aria-selected:bg-accent',
            )}
          >
            {isSection ? (
              <>
                <span
                  data-tab-icon
                  className="flex overflow-clip in-aria-selected:w-0 in-aria-selected:opacity-0 [&>svg]:flex-none"
                >
                  <Icon size={14} aria-hidden />
                </span>
                <span
                  data-tab-label
                  className="flex min-w-0 gap-1 overflow-clip not-in-aria-selected:w-0 not-in-aria-selected:opacity-0"
                >
                  <span className="truncate">{name}</span>
                  {id === 'snoozed' && figure}
                </span>
                {id === 'inbox' && figure}
              </>
            ) : (
              <>
                {name}
                {figure}
              </>
            )}
          </button>
        )
        return isSection ? (
          // Also wraps the open tab. Otherwise opening a tab would remount its button, which would lose the focus.
          <DeferredTooltip
            key={id}
            side="bottom"
            content={count > 0 ? `${name} · ${count}` : name}
            shouldOpen={() => !isOpen}
            trigger={button}
          />
        ) : (
          button
        )
      })}
    </div>
  )
}
