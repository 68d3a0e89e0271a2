import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import { Bot, CircleAlert, Brain, File, FilePen, Lock, Search, Terminal, Wrench } from 'lucide-react'
import { isCallStep, type CallStep, type MessageStep } from './build-steps.ts'
import type { TranscriptItem } from './build-timeline.ts'
import { callKind } from './call-kind.ts'
import { redactSecrets } from './redact-secrets.ts'
import { readImageResult } from './trace-event-detail.ts'
import { traceEventSummary, traceToolArgSummary, type TraceLabels } from './trace-event-text.ts'

const callIcons = { command: Terminal, write: FilePen, search: Search, read: File, other: Wrench }

export function StepIcon({ step, className }: { step: CallStep | MessageStep; className?: string }) {
  const Icon = isCallStep(step)
    ? callIcons[callKind(step.call?.input)]
    : step.kind === 'thinking'
      ? Brain
      : step.kind === 'error'
        ? CircleAlert
        : Bot
  return <Icon size={14} aria-hidden className={className} />
}

/** The server left out the input and result, because the agent's settings hide them. */
export const callDetailsHidden = ({ call, result }: CallStep): boolean =>
  call?.detailsHidden === true || result?.detailsHidden === true

export function HiddenDetails() {
  const { t } = useT('agents')
  return (
    <span className="inline-flex items-baseline gap-1 font-sans text-faint-foreground">
      <Lock size={12} aria-hidden className="self-center" />
      {t(($) => $.transcript.tool_details_hidden_value)}
    </span>
  )
}

/** The texts that summaries of steps need. `t` is for the namespace "agents". */
export const summaryLabels = (formatText: (text: string) => string, t: Lookup): TraceLabels => ({
  formatText,
  morePaths: (path, extra) => t(($) => $.transcript.patch_summary_more, { path, extra }),
})

/** Summary of a call's input on one line. Uses the result if the input has nothing to show. */
export function callSummary({ call, result }: CallStep, labels: TraceLabels): string {
  const asked = call && traceToolArgSummary(call.input, labels)
  if (asked) return redactSecrets(asked)
  if (!result || readImageResult(result.output)) return ''
  const answer: TranscriptItem = { seq: result.seq, type: 'tool_result', output: result.output }
  return redactSecrets(traceEventSummary(answer, labels))
}
