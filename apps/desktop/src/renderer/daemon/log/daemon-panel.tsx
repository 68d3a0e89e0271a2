/*
 * Renders a dialog with the daemon's log, which can be searched, filtered by level, copied and
 * cleared. Lines from `useDaemonLog` pass through `filterLines` and then `foldRepeated`, so
 * repeats are folded among the visible lines only. The numbers on the level buttons come from the
 * unfiltered lines, while copying takes the filtered ones. The log scrolls to its end whenever the
 * items change, until the user scrolls up; the button in the footer resumes this.
 */
import type { DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { toggledInSet } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Empty, EmptyDescription, EmptyTitle } from '@quorvel/ui/components/empty.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { toastCopied } from '@quorvel/views/platform/toast-copied.ts'
import { ArrowDown, Copy, Eraser, Server, X } from 'lucide-react'
import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { DAEMON_STATE_COLORS, daemonStateLabel, formatUptime } from '../../desktop-settings/daemon-state.ts'
import { countLevels, filterLines, foldRepeated, isFiltering, MAX_LOG_LINES } from './log-items.ts'
import { GroupRows, LEVEL_BADGE_CLASS, LogLineRow } from './log-rows.tsx'
import { LEVELS, type LogLevel } from './parse-log-line.ts'
import { useDaemonLog } from './use-daemon-log.ts'

interface DaemonPanelProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  status: DaemonStatus
  /**
   * Shown only while the daemon is running and the number is above zero.
   */
  runtimeCount: number
}

/**
 * DEBUG is left out, so debug lines are hidden at first but still counted on their button. These
 * three of four levels already count as a filter for `isFiltering`.
 */
const firstLevels: ReadonlySet<LogLevel> = new Set(['INFO', 'WARN', 'ERROR'])
/** If the user has scrolled up by at least this many pixels, new lines don't scroll the log. */
const readingDistance = 40
/**
 * `scrollHeight` is more than the largest possible scroll position, and the browser limits it to
 * the end.
 */
const scrollToEnd = (body: HTMLElement | null) => body?.scrollTo({ top: body.scrollHeight })

/** Shows the log of this computer's daemon and follows it. */
export function DaemonPanel({ open, onOpenChange, status, runtimeCount }: DaemonPanelProps) {
  const { t } = useT('settings')
  // Opening the dialog empties the log and starts the stream, and closing it stops the stream.
  // `clear` also forgets which lines and groups are expanded.
  const { lines, clear, expandedFields, toggleFields, expandedGroups, toggleGroup } = useDaemonLog(open)
  const [search, setSearch] = useState('')
  const [levels, setLevels] = useState(firstLevels)
  const [isFollowing, setFollowing] = useState(true)
  const searchField = useRef<HTMLInputElement>(null)
  const body = useRef<HTMLDivElement>(null)

  // Counts all held lines, so the numbers stay the same when a level is toggled or a search is
  // typed. Lines without a level are in none of them.
  const counts = useMemo(() => countLevels(lines), [lines])
  const shown = useMemo(() => filterLines(lines, levels, search), [lines, levels, search])
  // Must come after filtering. While DEBUG is hidden, INFO 'a', DEBUG 'b', INFO 'a' fold into one
  // item with one repetition; once DEBUG is shown, they are three items.
  const items = useMemo(() => foldRepeated(shown), [shown])

  // A layout effect runs before the browser paints, so new rows don't appear at the old scroll
  // position first.
  useLayoutEffect(() => {
    if (isFollowing && items.length > 0) scrollToEnd(body.current)
  }, [items, isFollowing])
  // This only ever stops the following. With a height of 1000 and 400 visible, a position of 570
  // leaves 30 pixels and changes nothing, while 560 leaves 40 and stops it. Scrolling to the end
  // by code also lands here, but leaves almost no distance.
  const noticeReading = () => {
    const { scrollHeight = 0, scrollTop = 0, clientHeight = 0 } = body.current ?? {}
    if (scrollHeight - scrollTop - clientHeight >= readingDistance) setFollowing(false)
  }

  // All levels can be switched off. Then only lines without a level remain, as `filterLines` lets
  // them through.
  const toggleLevel = (level: LogLevel) => setLevels((held) => toggledInSet(held, level))
  // Copies the raw text of every line that passes the filter, including repetitions that are
  // folded away and fields that are shortened on screen.
  const copy = () =>
    toastCopied(
      copyText(shown.map(({ raw }) => raw).join('\n')),
      t(($) => $.desktop.daemon.copied_lines, { count: shown.length }),
      t(($) => $.desktop.daemon.copy_failed),
    )

  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        showCloseButton={false}
        // The close button would open its tooltip, and Escape would only close that.
        initialFocus={searchField}
        className="flex h-[min(44rem,calc(100dvh-4rem))] flex-col gap-0 p-0 sm:max-w-5xl"
      >
        <div className="flex flex-none items-center gap-3 px-4 pt-3 pb-2">
          <Server size={16} className="flex-none text-muted-foreground" />
          <DialogTitle className="text-title-sm">{t(($) => $.desktop.daemon.logs_title)}</DialogTitle>
          <ContextBadge status={status} runtimeCount={runtimeCount} />
          <IconButton
            label={t(($) => $.desktop.daemon.close)}
            className="-mr-1 ml-auto"
            onClick={() => onOpenChange(false)}
          >
            <X />
          </IconButton>
        </div>
        <div className="flex flex-none flex-wrap items-center gap-2 border-b border-border px-4 pb-3">
          <SearchField
            ref={searchField}
            label={t(($) => $.desktop.daemon.search)}
            value={search}
            onValueChange={setSearch}
            className="w-56 flex-1 sm:flex-none"
          />
          {LEVELS.map((level) => (
            <FilterChip
              key={level}
              active={levels.has(level)}
              onClick={() => toggleLevel(level)}
              label={level}
              count={counts[level]}
              variant={level}
            />
          ))}
          <div className="ml-auto flex gap-1">
            <Button variant="ghost" size="sm" disabled={shown.length === 0} onClick={() => void copy()}>
              <Copy />
              {t(($) => $.desktop.daemon.copy)}
            </Button>
            <Button variant="ghost" size="sm" disabled={lines.length === 0} onClick={clear}>
              <Eraser />
              {t(($) => $.desktop.daemon.clear)}
            </Button>
          </div>
        </div>
        <div
          ref={body}
          role="log"
          aria-label={t(($) => $.desktop.daemon.logs_title)}
          className="min-h-0 flex-1 overflow-auto py-2 font-mono text-caption"
          onScroll={noticeReading}
        >
          {items.length === 0 && (
            <EmptyState
              hasLogs={lines.length > 0}
              // Some levels are hidden by default, which is no filter while there are no lines at all.
              hasFilter={lines.length > 0 ? isFiltering(levels, search) : search !== ''}
              isRunning={status.state === 'running'}
            />
          )}
          {items.map(({ first, rest }) =>
            rest.length > 0 ? (
              <GroupRows
                key={first.id}
                first={first}
                rest={rest}
                expanded={expandedGroups.has(first.id)}
                onToggle={toggleGroup}
                expandedFields={expandedFields}
                onToggleFields={toggleFields}
                search={search}
              />
            ) : (
              <LogLineRow
                key={first.id}
                line={first}
                expanded={expandedFields.has(first.id)}
                onToggle={toggleFields}
                search={search}
              />
            ),
          )}
        </div>
        <div className="flex h-10 flex-none items-center gap-1 border-t border-border px-4 text-caption text-muted-foreground tabular-nums">
          <span>{t(($) => $.desktop.daemon.showing_logs, { shown: shown.length, total: lines.length })}</span>
          {lines.length === MAX_LOG_LINES && <span>· {t(($) => $.desktop.daemon.buffer_full)}</span>}
          {!isFollowing && (
            <Button
              variant="ghost"
              size="xs"
              className="-mr-2 ml-auto"
              onClick={() => {
                // `isFollowing` is a dependency of the layout effect, so this runs it again, and
                // lines that arrive later scroll the log once more.
                setFollowing(true)
                scrollToEnd(body.current)
              }}
            >
              <ArrowDown />
              {t(($) => $.desktop.daemon.jump_latest)}
            </Button>
          )}
        </div>
      </DialogContent>
    </Dialog>
  )
}

/**
 * The state is always shown. Uptime and the number of runtimes are tied to the running state, so
 * values that a stopped daemon might still report don't appear.
 */
function ContextBadge({ status, runtimeCount }: Pick<DaemonPanelProps, 'status' | 'runtimeCount'>) {
  const { t, i18n } = useT('settings')
  const { state, uptime } = status
  const isRunning = state === 'running'
  return (
    <span className="flex min-w-0 items-center gap-1.5 text-caption text-muted-foreground">
      <span className={cn('size-2 flex-none rounded-full', DAEMON_STATE_COLORS[state])} />
      <span className={cn(isRunning && 'text-foreground')}>{daemonStateLabel(state, t)}</span>
      {isRunning && uptime && <span>· {formatUptime(uptime, i18n.language)}</span>}
      {isRunning && runtimeCount > 0 && (
        <span>· {t(($) => $.desktop.daemon.runtime_count, { count: runtimeCount })}</span>
      )}
    </span>
  )
}

interface FilterChipProps {
  active: boolean
  onClick: () => void
  label: string
  count: number
  /**
   * Picks the colours, while `label` is the visible text. The panel passes the same level for
   * both.
   */
  variant: LogLevel
}

/**
 * The level's colours appear only while it is selected; otherwise the border is dashed. The count
 * is shown either way, so a hidden level still tells how many lines it has.
 */
const FilterChip = ({ active, onClick, label, count, variant }: FilterChipProps) => (
  <button
    type="button"
    aria-pressed={active}
    className={cn(
      'flex h-6 flex-none items-center gap-1.5 rounded-sm border px-2 font-mono text-caption',
      active ? ['border-transparent', LEVEL_BADGE_CLASS[variant]] : 'border-dashed border-input text-muted-foreground',
    )}
    onClick={onClick}
  >
    {label}
    <span className="tabular-nums">{count}</span>
  </button>
)

/**
 * The order of the cases matters. An active filter comes first, so a search without results says
 * so even if the daemon is stopped. Only then does it matter whether the daemon runs.
 */
function EmptyState({ hasLogs, hasFilter, isRunning }: { hasLogs: boolean; hasFilter: boolean; isRunning: boolean }) {
  const { t } = useT('settings')
  const text = () => {
    if (hasFilter)
      return [t(($) => $.desktop.daemon.no_matching_logs), t(($) => $.desktop.daemon.no_matching_logs_description)]
    if (!isRunning) return [t(($) => $.desktop.daemon.not_running), t(($) => $.desktop.daemon.not_running_description)]
    // With lines, all levels selected and no search, the list can't be empty, so no text is needed
    // for that case.
    return hasLogs ? [] : [t(($) => $.desktop.daemon.waiting_logs)]
  }
  // Either part may be missing, and a missing one is undefined and isn't rendered.
  const [title, description] = text()
  return (
    <Empty className="h-full font-sans">
      {title && <EmptyTitle>{title}</EmptyTitle>}
      {description && <EmptyDescription>{description}</EmptyDescription>}
    </Empty>
  )
}
