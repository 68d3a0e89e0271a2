import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { WorkflowHandoffPreview } from '@quorvel/core/api/endpoints/workflows.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { FROM, TO } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { ArrowRight, ChevronDown, ChevronRight } from 'lucide-react'
import { Fragment, useState, type RefObject } from 'react'
import { ActorAvatar } from '../actors/actor-avatar.tsx'
import { sharedValue } from '../issues/batch/common-issue-fields.ts'
import { StatusName } from '../issues/glyphs/status-name.tsx'
import { useUnreadKeys } from '../modals/use-unread-keys.ts'
import { BriefBlock } from './brief-block.tsx'
import { handoffFacts, type HandoffFacts, type OtherRuns } from './handoff-facts.ts'
import { useDuration } from './use-duration.ts'
import { withChips } from './with-chips.tsx'

interface HandoffQuestionProps {
  issues: readonly Partial<Pick<Issue, 'identifier'>>[]
  count: number | undefined
  toStatus: string
  toProject?: Pick<Project, 'title'>
  /** One for each issue. Undefined while loading. */
  previews: readonly WorkflowHandoffPreview[] | undefined
  isFailed: boolean
  confirmButton: RefObject<HTMLButtonElement | null>
  onCancel: () => void
  onConfirm: (answer: { stopPreviousRuns: boolean }) => void
}

export function HandoffQuestion({
  issues,
  count = issues.length,
  toStatus,
  toProject,
  previews,
  isFailed,
  confirmButton,
  onCancel,
  onConfirm,
}: HandoffQuestionProps) {
  const { t } = useT('issues')
  const labelOf = useStatusLabel(useWorkspaceId())
  const [stopsRuns, setStopsRuns] = useState(true)
  const facts = previews && handoffFacts(previews)
  const isUnread = useUnreadKeys(facts !== undefined)
  const status = labelOf(toStatus)
  const project = toProject?.title
  const issue = issues[0]?.identifier
  const from = sharedValue(previews ?? [], ({ from_status }) => from_status)
  const to = toProject ? previews?.[0]?.to_status : toStatus
  const workflow = sharedValue(previews ?? [], ({ workflow_name }) => workflow_name)
  return (
    <>
      <DialogHeader>
        <DialogTitle>
          {project !== undefined
            ? t(($) => $.workflows.confirm.project_title, { issue, project })
            : count > 1
              ? t(($) => $.workflows.confirm.title_several, { count, status })
              : t(($) => $.workflows.confirm.title, { issue, status })}
        </DialogTitle>
        <DialogDescription render={<div />} className="flex flex-wrap items-center gap-1.5">
          {from && from !== to && (
            <>
              <StatusName status={from} />
              <ArrowRight size={14} />
            </>
          )}
          {to && <StatusName status={to} />}
          {workflow && <span>· {workflow}</span>}
        </DialogDescription>
      </DialogHeader>
      {isFailed && <p>{t(($) => $.workflows.confirm.error)}</p>}
      {!isFailed && !facts && <Spinner className="mx-auto" />}
      {facts?.handlers[0] && <HandoffSentence {...facts} />}
      {facts?.otherRuns[0] && <OtherRunsQuestion runs={facts.otherRuns} isStopped={stopsRuns} onStop={setStopsRuns} />}
      {facts?.handlers[0] && facts.brief && <Brief handler={facts.handlers[0]} brief={facts.brief} />}
      <DialogFooter>
        <Button variant="outline" onClick={onCancel}>
          {t(($) => $.workflows.confirm.cancel)}
        </Button>
        <Button
          ref={confirmButton}
          disabled={!facts || isFailed}
          // Has the focus from the start, so that Enter does the same whether the preview comes early or late.
          focusableWhenDisabled
          onClick={(click) =>
            !isUnread(click) && onConfirm({ stopPreviousRuns: stopsRuns && facts?.otherRuns[0] !== undefined })
          }
        >
          {project === undefined
            ? t(($) => $.workflows.confirm.confirm, { status })
            : t(($) => $.workflows.confirm.project_confirm, { project })}
        </Button>
      </DialogFooter>
    </>
  )
}

/** Null stands for nobody. */
function ActorChips({ actors }: { actors: readonly (ActorRef | null)[] }) {
  const { t } = useT('issues')
  return actors.map((actor, at) => (
    <Fragment key={actor?.id ?? ''}>
      {at > 0 && ', '}
      {actor ? <ActorChip {...actor} /> : <strong>{t(($) => $.workflows.confirm.unassigned)}</strong>}
    </Fragment>
  ))
}

function ActorChip({ type, id }: ActorRef) {
  const { getActorName } = useActorName()
  return (
    <span className="inline-flex items-center gap-1.5 align-bottom font-semibold">
      <ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} />
      {getActorName(type, id)}
    </span>
  )
}

function HandoffSentence({ handlers, previous, isSameHandler }: HandoffFacts) {
  const { t } = useT('issues')
  const to = <ActorChips actors={handlers} />
  if (isSameHandler)
    return (
      <p>
        {withChips(
          t(($) => $.workflows.confirm.same_handler_run, { to: TO }),
          { to },
        )}
      </p>
    )
  const from = <ActorChips actors={previous} />
  const marks = { from: FROM, to: TO }
  const sentence = handlers.every(({ type }) => type === 'member')
    ? t(($) => $.workflows.confirm.reassign, marks)
    : t(($) => $.workflows.confirm.reassign_run, marks)
  return <p>{withChips(sentence, { from, to })}</p>
}

interface OtherRunsQuestionProps {
  runs: readonly OtherRuns[]
  isStopped: boolean
  onStop: (isStopped: boolean) => void
}

/**
 * Warns that the previous assignee is still working on the issue, and offers to stop those runs. Otherwise both would work on it at once.
 */
function OtherRunsQuestion({ runs, isStopped, onStop }: OtherRunsQuestionProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const durationSince = useDuration()
  const nameOf = ({ assignee }: OtherRuns) => getActorName(assignee.type, assignee.id)
  const hasStarted = runs.some((held) => held.hasStarted)
  const name = nameOf(runs[0]!)
  return (
    <div className="flex flex-col gap-2 rounded-md bg-warning-wash p-3 text-label font-normal">
      {runs.map((held) => (
        <strong key={held.assignee.id} className="font-medium">
          {held.hasStarted
            ? t(($) => $.workflows.confirm.running_title, {
                name: nameOf(held),
                duration: durationSince(held.oldestStart),
              })
            : t(($) => $.workflows.confirm.queued_title, { name: nameOf(held) })}
        </strong>
      ))}
      <label className="flex items-center gap-2">
        <Checkbox checked={isStopped} onCheckedChange={onStop} />
        {hasStarted
          ? t(($) => $.workflows.confirm.stop_label, { name })
          : t(($) => $.workflows.confirm.cancel_queued_label, { name })}
      </label>
      <p className="text-caption text-muted-foreground">
        {hasStarted ? t(($) => $.workflows.confirm.stop_hint) : t(($) => $.workflows.confirm.queued_hint, { name })}
      </p>
    </div>
  )
}

function Brief({ handler, brief }: { handler: ActorRef; brief: string }) {
  const { t } = useT('issues')
  const [isOpen, setOpen] = useState(false)
  const name = useActorName().getActorName(handler.type, handler.id)
  const Chevron = isOpen ? ChevronDown : ChevronRight
  return (
    <div className="flex flex-col gap-2">
      <Button
        variant="ghost"
        size="sm"
        aria-expanded={isOpen}
        className="-ml-2 self-start"
        onClick={() => setOpen(!isOpen)}
      >
        <Chevron />
        {t(($) => $.workflows.confirm.brief_toggle, { name })}
      </Button>
      {isOpen && <BriefBlock brief={brief} />}
    </div>
  )
}
