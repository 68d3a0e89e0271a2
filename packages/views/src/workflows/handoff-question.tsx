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
import { useState, type RefObject } from 'react'
import { ActorAvatar } from '../actors/actor-avatar.tsx'
import { StatusName } from '../issues/glyphs/status-name.tsx'
import { useUnreadKeys } from '../modals/use-unread-keys.ts'
import { BriefBlock } from './brief-block.tsx'
import { handoffFacts, type HandoffFacts } from './handoff-facts.ts'
import { useDuration } from './use-duration.ts'
import { withChips } from './with-chips.tsx'

interface HandoffQuestionProps {
  issue: Pick<Issue, 'identifier'>
  toStatus: string
  toProject?: Pick<Project, 'title'>
  /** Undefined while loading. */
  preview: WorkflowHandoffPreview | undefined
  isFailed: boolean
  confirmButton: RefObject<HTMLButtonElement | null>
  onCancel: () => void
  onConfirm: (answer: { stopPreviousRuns: boolean }) => void
}

export function HandoffQuestion({
  issue: { identifier },
  toStatus,
  toProject,
  preview,
  isFailed,
  confirmButton,
  onCancel,
  onConfirm,
}: HandoffQuestionProps) {
  const { t } = useT('issues')
  const labelOf = useStatusLabel(useWorkspaceId())
  const [stopsRuns, setStopsRuns] = useState(true)
  const facts = preview && handoffFacts(preview)
  const isUnread = useUnreadKeys(facts !== undefined)
  const status = labelOf(toStatus)
  const project = toProject?.title
  const to = toProject ? preview?.to_status : toStatus
  return (
    <>
      <DialogHeader>
        <DialogTitle>
          {project === undefined
            ? t(($) => $.workflows.confirm.title, { issue: identifier, status })
            : t(($) => $.workflows.confirm.project_title, { issue: identifier, project })}
        </DialogTitle>
        <DialogDescription render={<div />} className="flex flex-wrap items-center gap-1.5">
          {preview?.from_status && preview.from_status !== to && (
            <>
              <StatusName status={preview.from_status} />
              <ArrowRight size={14} />
            </>
          )}
          {to && <StatusName status={to} />}
          {preview?.workflow_name && <span>· {preview.workflow_name}</span>}
        </DialogDescription>
      </DialogHeader>
      {isFailed && <p>{t(($) => $.workflows.confirm.error)}</p>}
      {!isFailed && !facts && <Spinner className="mx-auto" />}
      {facts?.handler && <HandoffSentence {...facts} handler={facts.handler} />}
      {facts?.previous && facts.hasOtherRuns && (
        <OtherRuns {...facts} previous={facts.previous} isStopped={stopsRuns} onStop={setStopsRuns} />
      )}
      {facts?.handler && preview?.brief && <Brief handler={facts.handler} brief={preview.brief} />}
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
            !isUnread(click) && onConfirm({ stopPreviousRuns: stopsRuns && facts?.hasOtherRuns === true })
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

function ActorChip({ type, id }: ActorRef) {
  const { getActorName } = useActorName()
  return (
    <span className="inline-flex items-center gap-1.5 align-bottom font-semibold">
      <ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} />
      {getActorName(type, id)}
    </span>
  )
}

function HandoffSentence({ handler, previous, isSameHandler }: HandoffFacts & { handler: ActorRef }) {
  const { t } = useT('issues')
  const to = <ActorChip {...handler} />
  if (isSameHandler)
    return (
      <p>
        {withChips(
          t(($) => $.workflows.confirm.same_handler_run, { to: TO }),
          { to },
        )}
      </p>
    )
  const from = previous ? <ActorChip {...previous} /> : <strong>{t(($) => $.workflows.confirm.unassigned)}</strong>
  const marks = { from: FROM, to: TO }
  const sentence =
    handler.type === 'member'
      ? t(($) => $.workflows.confirm.reassign, marks)
      : t(($) => $.workflows.confirm.reassign_run, marks)
  return <p>{withChips(sentence, { from, to })}</p>
}

interface OtherRunsProps extends HandoffFacts {
  previous: ActorRef
  isStopped: boolean
  onStop: (isStopped: boolean) => void
}

/**
 * Warns that the previous assignee is still working on the issue, and offers to stop those runs. Otherwise both would work on it at once.
 */
function OtherRuns({ previous, hasStarted, oldestStart, isStopped, onStop }: OtherRunsProps) {
  const { t } = useT('issues')
  const name = useActorName().getActorName(previous.type, previous.id)
  const duration = useDuration()(oldestStart)
  return (
    <div className="flex flex-col gap-2 rounded-md bg-warning-wash p-3 text-label font-normal">
      <strong className="font-medium">
        {hasStarted
          ? t(($) => $.workflows.confirm.running_title, { name, duration })
          : t(($) => $.workflows.confirm.queued_title, { name })}
      </strong>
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
