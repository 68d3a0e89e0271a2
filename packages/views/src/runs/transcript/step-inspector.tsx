/*
 * Shows one selected step: a header with its title, times and buttons above a scrolling body. A
 * call step pairs a call with a result, and whichever of them exists gets its own section through
 * `StepBody`. A message step has a single item, shown as emphasized text. One flag for hidden
 * details both replaces the body with a notice and removes the copy button, so the two can't
 * disagree.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { Lock, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { isCallStep, type CallStep, type MessageStep } from './build-steps.ts'
import { redactSecrets } from './redact-secrets.ts'
import { StepBody } from './step-body.tsx'
import { callDetailsHidden, StepIcon } from './step-summary.tsx'
import { offsetOf, StepDuration } from './step-times.tsx'
import { ToolDetailSurface } from './tool-detail-surface.tsx'
import { traceEventCopyText } from './trace-event-text.ts'

interface StepInspectorProps {
  step: CallStep | MessageStep
  /**
   * If undefined, the header shows no offset.
   */
  runStartMs?: number | undefined
  onClose: () => void
}

function useStepTitle(step: CallStep | MessageStep): string {
  const { t } = useT('agents')
  // `||` instead of `??`, so that an empty tool name also gets the general title.
  if (isCallStep(step)) return step.tool || t(($) => $.transcript.kind_tool)
  if (step.kind === 'thinking') return t(($) => $.transcript.kind_thinking)
  // Every remaining kind is titled as an error, so a new kind of message needs its own case above.
  return step.kind === 'text' ? t(($) => $.transcript.kind_text) : t(($) => $.transcript.kind_error)
}

/** Details of one step with its input and result. */
export function StepInspector({ step, runStartMs, onClose }: StepInspectorProps) {
  const { t } = useT('agents')
  const { copied, copy } = useCopyFeedback()
  const title = useStepTitle(step)
  // One hidden half is enough: if only the result is marked as hidden, the input isn't shown
  // either.
  const isHidden = isCallStep(step) && callDetailsHidden(step)
  // Call before result, so that copied text has the same order as the sections. Either of them can
  // be undefined.
  const items = isCallStep(step) ? [step.call, step.result] : [step.item]
  // Runs on click, not during rendering. A missing half adds no entry, so it leaves no stray blank
  // lines, and masking is applied to the joined text.
  const copyStep = () =>
    copy(redactSecrets(items.flatMap((item) => (item ? traceEventCopyText(item) : [])).join('\n\n')))
  // A step that starts 65 seconds after the run gives "+01:05".
  const offset = offsetOf(step.startedAt, runStartMs)
  // Undefined leaves the duration out, as for messages. Zero is different: it appears as a dash
  // with the label for an unknown duration.
  const durationMs = isCallStep(step) ? step.durationMs : undefined
  // The scrolling body is keyed by `seq`, so another step gets a new element. It starts at the top
  // and fades in again, instead of keeping the scroll position of the previous step.
  return (
    <section aria-label={title} className="flex h-full min-h-0 flex-col">
      <header className="flex flex-none items-start gap-2 border-b border-border py-2.5 pr-3 pl-4">
        <StepIcon step={step} className="mt-2 flex-none text-muted-foreground" />
        <h2 title={title} className="mt-1 line-clamp-3 min-w-0 flex-1 text-title-sm wrap-anywhere">
          {title}
        </h2>
        <p className="mt-1.5 flex flex-none gap-1 text-caption text-muted-foreground tabular-nums">
          {offset}
          {durationMs !== undefined && (
            <>
              {offset && <span aria-hidden>·</span>}
              <StepDuration ms={durationMs} unknownLabel={t(($) => $.transcript.step_duration_unknown)} />
            </>
          )}
        </p>
        {!isHidden && (
          <IconButton label={t(($) => $.transcript.copy_step)} tooltipSide="bottom" onClick={copyStep}>
            <CopyCheckIcon copied={copied} />
          </IconButton>
        )}
        <IconButton label={t(($) => $.transcript.close_step)} tooltipSide="bottom" onClick={onClose}>
          <X />
        </IconButton>
      </header>
      <div
        key={step.seq}
        className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-4 motion-safe:animate-in motion-safe:duration-120 motion-safe:ease-(--ease-out) motion-safe:fade-in-0 [&>section+section]:border-t [&>section+section]:border-border"
      >
        {isHidden ? (
          <div className="flex flex-col items-center gap-2 px-6 py-12 text-center text-label font-normal text-muted-foreground">
            <Lock size={20} aria-hidden />
            <p className="text-foreground">{t(($) => $.transcript.tool_details_hidden_title)}</p>
            <p>{t(($) => $.transcript.tool_details_hidden_body)}</p>
          </div>
        ) : isCallStep(step) ? (
          <>
            {step.call && (
              <InspectorSection label={t(($) => $.transcript.step_input)}>
                <StepBody item={step.call} />
              </InspectorSection>
            )}
            {step.result && (
              <InspectorSection label={t(($) => $.transcript.step_result)}>
                <StepBody item={step.result} />
              </InspectorSection>
            )}
          </>
        ) : (
          <InspectorSection label={title}>
            <ToolDetailSurface text={redactSecrets(step.item.content ?? '')} emphasis />
          </InspectorSection>
        )}
      </div>
    </section>
  )
}

/**
 * The root must stay a `section` directly inside the scrolling body, whose `section+section`
 * selector draws the line between input and result.
 */
const InspectorSection = ({ label, children }: { label: string; children: ReactNode }) => (
  <section className="flex flex-col gap-2 py-4">
    <h3 className="text-caption font-medium text-faint-foreground">{label}</h3>
    {children}
  </section>
)
