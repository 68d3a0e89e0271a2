/*
 * Draws one row of the transcript, choosing the layout by the kind of step: a collapsible group, a
 * text of the agent in full, or a single line for a call, thought or error. Rows keep no selection
 * or expansion of their own. They get both as props and report clicks through `onSelect` and
 * `onToggleGroup` with a `seq`. Calls share `CallSummary`, whether they stand alone or in a group,
 * and message texts pass through `redactSecrets` before they are shown.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { prefersReducedMotion, UI_EASE_OUT_CSS } from '@quorvel/ui/lib/motion.ts'
import { ChevronRight } from 'lucide-react'
import { useLayoutEffect, useRef, type MouseEvent, type ReactNode } from 'react'
import { ReadonlyContent } from '../../rich-content/readonly-content.tsx'
import { isCallStep, type CallStep, type GroupStep, type MessageStep, type TranscriptStep } from './build-steps.ts'
import { redactSecrets } from './redact-secrets.ts'
import { DurationCell, OffsetCell, StepDuration } from './step-times.tsx'
import { callDetailsHidden, callSummary, HiddenDetails, StepIcon, summaryLabels } from './step-summary.tsx'
import { firstLine } from './trace-event-text.ts'

export interface TranscriptRowProps<Row = TranscriptStep> {
  row: Row
  /** Animates a row that arrived while the transcript was open. */
  entering: boolean
  /** Prepares a summary for display, for example by replacing issue ids. */
  formatText: (text: string) => string
  /**
   * The start that the first column's offsets are measured from. May be undefined.
   */
  runStartMs?: number | undefined
  /** Width of the first column in characters. Must be the same for all rows. */
  offsetChars: number
  /**
   * While true, a call without a result is shown as pending. Once false, such a call just has no
   * duration.
   */
  isLive: boolean
  /**
   * The `seq` of a single step. For a call inside a group it is the call's own, not the group's.
   */
  selectedSeq?: number | undefined
  onSelect: (seq: number) => void
  /** Whether the calls of a group are shown. Has no effect on other rows. */
  expanded: boolean
  /**
   * Receives the `seq` of the group row, which is separate from selecting one of its calls.
   */
  onToggleGroup: (seq: number) => void
}

/**
 * Relies on groups being the only steps with a `steps` property. Another step type with that name
 * would be drawn as a group.
 */
export const isGroupStep = (row: TranscriptStep): row is GroupStep => 'steps' in row

export function TranscriptRow({ row, entering, ...props }: TranscriptRowProps) {
  const element = useRef<HTMLDivElement>(null)
  // Keeps the value from the first render, so a later change of `entering` neither starts nor
  // stops the animation.
  const isNew = useRef(entering)
  // A layout effect runs before the browser paints, so the row does not flash at full opacity
  // before it fades in.
  useLayoutEffect(() => {
    if (!isNew.current || prefersReducedMotion()) return undefined
    isNew.current = false
    // Where elements have no `animate`, the row simply appears.
    const animation = element.current?.animate?.(
      [
        { opacity: 0, transform: 'translateY(3px)' },
        { opacity: 1, transform: 'none' },
      ],
      { duration: 140, easing: UI_EASE_OUT_CSS },
    )
    // Stops an animation that is still running when the row is removed.
    return () => animation?.cancel()
  }, [])
  // `entering` was taken out of `props` above, but the inner rows share the same props type and
  // require it.
  const rest = { ...props, entering }
  return (
    <div ref={element} data-step={row.seq}>
      {isGroupStep(row) ? (
        <GroupRow row={row} {...rest} />
      ) : !isCallStep(row) && row.kind === 'text' ? (
        <ProseRow row={row} {...rest} />
      ) : (
        <StepRow row={row} {...rest} />
      )}
    </div>
  )
}

/**
 * Shared by single rows, group headers and the calls inside a group, so that all have the same
 * minimum height.
 */
const rowClass = 'focus-inset flex min-h-6.5 w-full items-center gap-2 rounded-sm px-2 text-left text-label font-normal'

/**
 * Stretches to the height of its row, so beside a long text it runs along the whole text. Without
 * a `className` it keeps the border colour.
 */
const Rail = ({ className }: { className?: string | false }) => (
  <span aria-hidden className={cn('w-0.5 flex-none self-stretch bg-border', className)} />
)

/** Row of a call, thought or error. */
function StepRow({
  row,
  formatText,
  runStartMs,
  offsetChars,
  isLive,
  selectedSeq,
  onSelect,
}: TranscriptRowProps<CallStep | MessageStep>) {
  const { t } = useT('agents')
  const isSelected = row.seq === selectedSeq
  const isError = row.kind === 'error'
  // Whatever is neither a call nor a thought is labelled as an error. That holds only because
  // `TranscriptRow` sends texts to `ProseRow`. A call with an empty tool name gets the general
  // label.
  const label = isCallStep(row)
    ? row.tool || t(($) => $.transcript.kind_tool)
    : row.kind === 'thinking'
      ? t(($) => $.transcript.kind_thinking)
      : t(($) => $.transcript.kind_error)
  // Selection wins over the error background, but the label and icon of an error stay red.
  // `aria-current` is left out when false. A thought or error shows just its first line that isn't
  // blank, while a call is pending only if the run is live and no result has come.
  return (
    <button
      type="button"
      aria-current={isSelected || undefined}
      onClick={() => onSelect(row.seq)}
      className={cn(
        rowClass,
        isSelected ? 'bg-brand-wash' : isError ? 'bg-destructive-wash' : 'hover:bg-surface-hover',
      )}
    >
      <OffsetCell startedAt={row.startedAt} runStartMs={runStartMs} chars={offsetChars} />
      <Rail className={isSelected ? 'bg-brand' : isError && 'bg-destructive'} />
      <StepIcon step={row} className={cn('flex-none', isError ? 'text-destructive' : 'text-muted-foreground')} />
      <span className="flex min-w-0 flex-1 items-baseline gap-2">
        <span className={cn('max-w-3/5 flex-none truncate', isError && 'text-destructive')}>{label}</span>
        {isCallStep(row) ? (
          <CallSummary step={row} formatText={formatText} />
        ) : (
          <span className="truncate text-muted-foreground">{redactSecrets(firstLine(row.item.content ?? ''))}</span>
        )}
      </span>
      <DurationCell
        ms={isCallStep(row) ? row.durationMs : undefined}
        pending={isLive && isCallStep(row) && !row.result}
      />
    </button>
  )
}

interface CallSummaryProps {
  step: CallStep
  formatText: (text: string) => string
  /** Shown in place of the summary if the call has none. */
  otherwise?: ReactNode
}

function CallSummary({ step, formatText, otherwise }: CallSummaryProps) {
  const { t } = useT('agents')
  // Hidden details are checked first, so no summary is computed for such a call. `||` also
  // replaces an empty summary with `otherwise`.
  return (
    <span className="min-w-0 truncate font-mono text-caption text-muted-foreground">
      {callDetailsHidden(step) ? <HiddenDetails /> : callSummary(step, summaryLabels(formatText, t)) || otherwise}
    </span>
  )
}

/** Collapsible row for consecutive calls of one tool. */
function GroupRow({
  row,
  formatText,
  runStartMs,
  offsetChars,
  selectedSeq,
  onSelect,
  expanded,
  onToggleGroup,
}: TranscriptRowProps<GroupStep>) {
  const { t } = useT('agents')
  const { seq, tool, steps, startedAt, durationMs } = row
  const unknownLabel = t(($) => $.transcript.step_duration_unknown)
  // The header is tinted if any of its calls is selected, so the selection can be found even when
  // the group is collapsed. It shows the summary of the first call, so a group must hold at least
  // one. In the open list, an `OffsetCell` without a time keeps the calls clear of the first
  // column, and a call without a summary shows the tool's name so that its button is not blank.
  return (
    <div className={cn('rounded-sm', steps.some((step) => step.seq === selectedSeq) && 'bg-brand-wash/50')}>
      <button
        type="button"
        aria-expanded={expanded}
        onClick={() => onToggleGroup(seq)}
        className={cn(rowClass, 'hover:bg-surface-hover')}
      >
        <OffsetCell startedAt={startedAt} runStartMs={runStartMs} chars={offsetChars} />
        <Rail />
        <ChevronRight
          size={14}
          aria-hidden
          className={cn(
            'flex-none text-muted-foreground transition-[rotate] duration-150 motion-reduce:transition-none',
            expanded && 'rotate-90',
          )}
        />
        <span className="flex min-w-0 flex-1 items-baseline gap-2">
          <span className="max-w-3/5 flex-none truncate">{tool || t(($) => $.transcript.kind_tool)}</span>
          <CallSummary step={steps[0]!} formatText={formatText} />
          <span className="flex-none text-caption text-faint-foreground">
            {t(($) => $.transcript.group_calls, { count: steps.length })}
          </span>
        </span>
        <DurationCell ms={durationMs} />
      </button>
      {expanded && (
        <div className="flex gap-2 px-2 pb-1">
          <OffsetCell chars={offsetChars} />
          <ul className="ml-2 min-w-0 flex-1 border-l border-border pl-3">
            {steps.map((step) => (
              <li key={step.seq}>
                <button
                  type="button"
                  aria-current={step.seq === selectedSeq || undefined}
                  onClick={() => onSelect(step.seq)}
                  className={cn(rowClass, step.seq === selectedSeq ? 'bg-brand-wash' : 'hover:bg-surface-hover')}
                >
                  <span className="flex min-w-0 flex-1">
                    <CallSummary step={step} formatText={formatText} otherwise={tool} />
                  </span>
                  <span className="flex-none text-caption text-faint-foreground tabular-nums">
                    {step.durationMs !== undefined && <StepDuration ms={step.durationMs} unknownLabel={unknownLabel} />}
                  </span>
                </button>
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  )
}

/** False for a click on a link or button, or one that ends a text selection. */
const isMeantForRow = ({ target }: MouseEvent) =>
  !(target as Element).closest('a, button') && document.getSelection()?.isCollapsed !== false

/** Shows a text of the agent in full. */
function ProseRow({ row, runStartMs, offsetChars, selectedSeq, onSelect }: TranscriptRowProps<MessageStep>) {
  const { t } = useT('agents')
  const { seq, item, startedAt } = row
  const isSelected = seq === selectedSeq
  // A click on the inner button also bubbles up to this element, where `isMeantForRow` rejects it,
  // so `onSelect` runs once and not twice. Links in the text work without selecting the row, and
  // dragging to select text does not select it either. The boxes around the time and the icon have
  // a fixed height, which keeps both at the top of a long text.
  return (
    // The button inside does the same by keyboard.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <div
      onClick={(event) => isMeantForRow(event) && onSelect(seq)}
      className={cn('flex gap-2 rounded-sm px-2 py-1', isSelected ? 'bg-brand-wash' : 'hover:bg-surface-hover')}
    >
      <div className="flex h-5.5 flex-none items-center">
        <OffsetCell startedAt={startedAt} runStartMs={runStartMs} chars={offsetChars} />
      </div>
      <Rail className={isSelected && 'bg-brand'} />
      <button
        type="button"
        aria-label={t(($) => $.transcript.kind_text)}
        aria-current={isSelected || undefined}
        onClick={() => onSelect(seq)}
        className="flex h-5.5 flex-none items-center rounded-xs text-muted-foreground"
      >
        <StepIcon step={row} />
      </button>
      <ReadonlyContent content={redactSecrets(item.content ?? '')} className="min-w-0 flex-1" />
    </div>
  )
}
