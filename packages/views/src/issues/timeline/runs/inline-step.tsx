import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { ChevronRight, CircleAlert } from 'lucide-react'
import { useState } from 'react'
import { isCallStep, type CallStep, type GroupStep, type TranscriptStep } from '../../../runs/transcript/build-steps.ts'
import { redactSecrets } from '../../../runs/transcript/redact-secrets.ts'
import { StepBody } from '../../../runs/transcript/step-body.tsx'
import { callSummary, StepIcon, summaryLabels } from '../../../runs/transcript/step-summary.tsx'
import { firstLine } from '../../../runs/transcript/trace-event-text.ts'
import { isGroupStep } from '../../../runs/transcript/transcript-row.tsx'
import { useRunDisclosureMotion } from './motion/use-run-disclosure-motion.ts'

/** How many calls of a group are shown at first, and added with each press. */
const CALLS_A_PAGE = 12

interface InlineStepProps {
  row: TranscriptStep
  /** Whether the run is still in progress. */
  live: boolean
  /** Replaces issue ids by identifiers in a summary. */
  formatText: (text: string) => string
}

function StepGlyph({ row, isPending }: { row: TranscriptStep; isPending: boolean }) {
  if (isPending) return <Spinner className="size-3.5" />
  if (isGroupStep(row)) return <StepIcon step={row.steps[0]!} className="flex-none text-faint-foreground" />
  return isCallStep(row) || row.kind === 'text' || row.kind === 'thinking' ? (
    <StepIcon step={row} className="flex-none text-faint-foreground" />
  ) : (
    <CircleAlert
      size={14}
      aria-hidden
      className={cn('flex-none', row.kind === 'error' ? 'text-destructive' : 'text-faint-foreground')}
    />
  )
}

/** A step of a run in one line, with its details on demand. */
export function InlineStep({ row, live, formatText }: InlineStepProps) {
  const { t } = useT('issues')
  const { t: agentText } = useT('agents')
  const [isOpen, setOpen] = useState(false)
  const { chevronRef, contentRef, onTrigger } = useRunDisclosureMotion(isOpen)

  const group = isGroupStep(row) ? row : undefined
  const call = group?.steps[0] ?? (isCallStep(row) ? row : undefined)
  const isPending = live && isCallStep(row) && !row.result
  const asked = call && callSummary(call, summaryLabels(formatText, agentText))
  const summary = group
    ? [group.tool, asked].filter(Boolean).join(' · ')
    : call
      ? asked || call.tool
      : 'item' in row
        ? messageSummary(row.kind, redactSecrets(firstLine(formatText(row.item.content ?? ''))))
        : ''
  function messageSummary(kind: string, text: string): string {
    if (kind === 'text') return text.replaceAll('`', '') || t(($) => $.inline_run.message)
    if (kind === 'thinking') return text || t(($) => $.inline_run.thinking)
    return t(($) => $.inline_run.error)
  }
  return (
    <details open={isOpen}>
      <summary
        onClick={(event) => {
          event.preventDefault()
          onTrigger(event)
          setOpen(!isOpen)
        }}
        className={cn(
          'group/step -mx-1 flex h-6.5 cursor-default items-center gap-2 rounded-sm px-1 text-label font-normal select-none hover:bg-surface-hover',
          isPending ? 'text-foreground' : row.kind === 'error' ? 'text-destructive' : 'text-muted-foreground',
        )}
      >
        <StepGlyph row={row} isPending={isPending} />
        <span
          title={call && !group && asked ? `${call.tool} · ${asked}` : summary}
          className={cn('min-w-0 flex-1 truncate', call && asked && 'font-mono text-caption')}
        >
          {summary}
        </span>
        {call && (
          <span className="max-w-2/5 flex-none truncate text-caption text-faint-foreground">
            {group ? t(($) => $.inline_run.steps, { count: group.steps.length }) : call.tool}
          </span>
        )}
        <ChevronRight
          ref={chevronRef}
          size={14}
          aria-hidden
          className={cn('flex-none text-faint-foreground', isOpen && 'rotate-90')}
        />
      </summary>
      {isOpen && (
        <div ref={contentRef} className="flex flex-col gap-2 py-1 pl-5.5">
          {group ? (
            <GroupCalls group={group} live={live} formatText={formatText} />
          ) : isCallStep(row) ? (
            <CallBody call={row} isPending={isPending} />
          ) : (
            'item' in row && <StepBody item={row.item} />
          )}
        </div>
      )}
    </details>
  )
}

function GroupCalls({ group: { steps }, ...rest }: { group: GroupStep } & Omit<InlineStepProps, 'row'>) {
  const { t } = useT('issues')
  const [limit, setLimit] = useState(CALLS_A_PAGE)
  const hidden = steps.length - limit
  return (
    <div>
      {hidden > 0 && (
        <ShowEarlier
          label={t(($) => $.inline_run.show_earlier, { count: hidden })}
          onClick={() => setLimit(limit + CALLS_A_PAGE)}
        />
      )}
      {steps.slice(-limit).map((step) => (
        <InlineStep key={step.seq} row={step} {...rest} />
      ))}
    </div>
  )
}

export const ShowEarlier = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <button
    type="button"
    onClick={onClick}
    className="flex h-6.5 items-center rounded-sm text-caption text-muted-foreground hover:text-foreground"
  >
    {label}
  </button>
)

function CallBody({ call: { call, result }, isPending }: { call: CallStep; isPending: boolean }) {
  const { t } = useT('issues')
  return (
    <>
      {call && <StepBody item={call} />}
      {result && <StepBody item={result} />}
      {isPending && <p className="text-caption text-muted-foreground">{t(($) => $.inline_run.waiting_result)}</p>}
    </>
  )
}
