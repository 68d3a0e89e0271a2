/*
 * Renders the rows of the log. `LogLineRow` draws a line as raw text if it has no time or level,
 * as a plain row if it has no fields, and otherwise as a row that opens a list of them.
 * `GroupRows` draws its lines through the same component and adds a button for the repetitions.
 * The caller holds which rows are open, and the rows only report a line's id.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { type KeyboardEvent, memo, type ReactNode } from 'react'
import type { LogDisplayItem } from './log-items.ts'
import type { LogLevel, ParsedLogLine } from './parse-log-line.ts'

/** The colours of the level badges. */
export const LEVEL_BADGE_CLASS: Record<LogLevel, string> = {
  DEBUG: 'bg-muted text-muted-foreground',
  INFO: 'bg-secondary text-foreground',
  WARN: 'bg-warning-wash text-warning',
  ERROR: 'bg-destructive-wash text-destructive',
}

const longestShortValue = 40
const longestShortMessage = 48
/**
 * A value of exactly 40 characters stays whole. One of 41 becomes its first 40 and an ellipsis.
 */
export const truncateValue = (value: string, length = longestShortValue): string =>
  value.length > length ? `${value.slice(0, length)}…` : value

/** Marks the first occurrence of the search text. */
export function highlight(text: string, search: string): ReactNode {
  // An empty search must not reach `indexOf`, which would find it at 0 and produce an empty mark.
  // For 'Retry failed' and 'FAIL', `at` is 6 and `end` is 10, so 'fail' is marked in its original
  // case.
  const at = search ? text.toLowerCase().indexOf(search.toLowerCase()) : -1
  if (at < 0) return text
  const end = at + search.length
  return (
    <>
      {text.slice(0, at)}
      <mark className="rounded-[2px] bg-find-match text-find-match-foreground">{text.slice(at, end)}</mark>
      {text.slice(end)}
    </>
  )
}

const LevelBadge = ({ level }: { level: LogLevel }) => (
  <span className={cn('w-11 flex-none self-start rounded-xs text-center', LEVEL_BADGE_CLASS[level])}>{level}</span>
)

interface LogLineRowProps {
  line: ParsedLogLine
  expanded: boolean
  /** Called with the line's id, so that all rows can share one function. */
  onToggle: (id: number) => void
  /**
   * A change of this text renders every row again, since it is a prop of each memoised row.
   */
  search: string
}

/** Memoised, because new lines arrive constantly while thousands of others don't change. */
export const LogLineRow = memo(function LogLineRow({ line, expanded, onToggle, search }: LogLineRowProps) {
  const { timestamp, level, message, fields, raw } = line
  // `parseLogLine` sets both to null together, and the message is then the raw line.
  if (timestamp === null || level === null)
    return <div className="px-4 py-0.5 wrap-anywhere text-muted-foreground">{highlight(raw, search)}</div>
  const head = (
    <>
      <span className="flex-none text-faint-foreground">{timestamp}</span>
      <LevelBadge level={level} />
      <span className="min-w-40 wrap-anywhere">{highlight(message, search)}</span>
    </>
  )
  const rowClass = 'flex gap-2.5 px-4 py-0.5'
  // Without fields there is nothing to open, so the row gets no button role, focus or handlers.
  if (fields.size === 0) return <div className={rowClass}>{head}</div>

  const toggle = () => {
    // Ignore the click if it ended a text selection.
    if (!document.getSelection()?.toString()) onToggle(line.id)
  }
  const toggleByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return
    // Otherwise the space key would also scroll the log.
    event.preventDefault()
    onToggle(line.id)
  }
  // The row's `whitespace-pre` keeps the two spaces between fields and holds the summary on one
  // line.
  const summary = [...fields].map(([key, value]) => `${key}=${truncateValue(value)}`).join('  ')
  return (
    <>
      {/* Not a button, because text inside a button can't be selected. */}
      <div
        role="button"
        tabIndex={0}
        aria-expanded={expanded}
        className={cn(
          rowClass,
          'cursor-default hover:bg-surface-hover focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-ring',
        )}
        onClick={toggle}
        onKeyDown={toggleByKey}
      >
        {head}
        {!expanded && (
          <span className="min-w-0 flex-1 overflow-hidden text-ellipsis whitespace-pre text-faint-foreground">
            {summary}
          </span>
        )}
      </div>
      {expanded && (
        <dl className="mx-4 mb-1 grid grid-cols-[max-content_minmax(0,1fr)] gap-x-4 border-l border-border py-1 pl-3">
          {[...fields].map(([key, value]) => (
            <div key={key} className="contents">
              <dt className="text-muted-foreground">{key}</dt>
              <dd className="wrap-anywhere">{value}</dd>
            </div>
          ))}
        </dl>
      )}
    </>
  )
})

/**
 * `expanded` is about the repetitions, and `expandedFields` about the fields of single lines. The
 * first line's id can be in both sets, so they must stay separate.
 */
interface GroupRowsProps extends LogDisplayItem {
  expanded: boolean
  onToggle: (id: number) => void
  expandedFields: ReadonlySet<number>
  onToggleFields: (id: number) => void
  search: string
}

/** Renders a line that was repeated. If it is expanded, its repetitions are shown below it. */
export function GroupRows({ first, rest, expanded, onToggle, expandedFields, onToggleFields, search }: GroupRowsProps) {
  const { t } = useT('settings')
  // The first line is shown either way. With two repetitions, the closed group has one row and
  // offers 2 more; the open one has three rows and offers to collapse 3.
  const lines = expanded ? [first, ...rest] : [first]
  return (
    <>
      {lines.map((line) => (
        <LogLineRow
          key={line.id}
          line={line}
          expanded={expandedFields.has(line.id)}
          onToggle={onToggleFields}
          search={search}
        />
      ))}
      <button
        type="button"
        aria-expanded={expanded}
        className="mx-4 my-0.5 rounded-xs border border-dashed border-border px-2 text-left text-muted-foreground hover:bg-surface-hover hover:text-foreground"
        onClick={() => onToggle(first.id)}
      >
        ···{' '}
        {expanded
          ? t(($) => $.desktop.daemon.collapse_repeated, { count: rest.length + 1 })
          : t(($) => $.desktop.daemon.more_repeated, {
              count: rest.length,
              message: truncateValue(first.message, longestShortMessage),
            })}
      </button>
    </>
  )
}
