/*
 * Collects a new wakeup rule in a single draft object, checks it and creates it on the server. The
 * condition, agent and timing controls read from the draft and send partial changes to one update
 * function, which also clears the last error. Submitting passes the draft to buildWakeupInput,
 * which gives either an error code to show or the input for the mutation. While the request runs,
 * the owner is told that the form is busy, and after a success it is asked to close it.
 */
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import {
  buildWakeupInput,
  emptyWakeupDraft,
  isEventCondition,
  WAKEUP_MAX_FIRES,
  WAKEUP_WAIT_DAYS,
  wakesAssigneeOnComments,
  type WakeupDraftError,
} from '@quorvel/core/issue-wakeups/wakeup-draft.ts'
import { useCreateIssueWakeup } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { useT, type TextSelector } from '@quorvel/core/lib/use-t.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { browserTimezone } from '@quorvel/core/schedules/time-zones.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogDescription, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { PopoverTitle } from '@quorvel/ui/components/popover.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useQuery } from '@tanstack/react-query'
import { Info } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { FormTextCopy } from '../../editor/unsaved-text/form-text-copy.tsx'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { handleSendKey } from '../../modals/send-key.ts'
import { useWakeupText } from '../use-wakeup-text.ts'
import { AgentChoice } from './actor-choice.tsx'
import { ConditionMenu } from './condition-menu.tsx'
import { ConditionParams, type UpdateWakeupDraft } from './condition-params.tsx'
import { PillMenu } from './pill-menu.tsx'
import { useRunnableAgents } from './use-runnable-agents.ts'

/**
 * The Record type demands a text for every error code, so a new code without one fails the type
 * check. The entries are selectors because the translation function exists only inside the
 * component.
 */
const draftErrors: Record<WakeupDraftError, TextSelector> = {
  missing_condition: ($) => $.wakeups.create.missing_condition,
  missing_agent: ($) => $.wakeups.create.missing_agent,
  instruction_invalid: ($) => $.wakeups.instruction_invalid,
  future_time: ($) => $.wakeups.future_time,
  until_future: ($) => $.wakeups.create.until_future,
  missing_value: ($) => $.wakeups.create.missing_value,
  missing_issue: ($) => $.wakeups.create.missing_issue,
  missing_events: ($) => $.wakeups.create.missing_events,
}

/**
 * Menus hold strings, so the numbers are converted here and the change handlers turn them back
 * with Number. A count of 5 becomes the value '5'.
 */
const numberOptions = (numbers: readonly number[], label: (count: number) => string) =>
  numbers.map((count) => ({ value: String(count), label: label(count) }))

/**
 * The group role with a name ties the text to its controls. A label element would not do, because
 * a row can hold several controls.
 */
const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div role="group" aria-label={label} className="grid grid-cols-[6.5rem_minmax(0,1fr)] items-start gap-x-2">
    <span className="pt-1.5 text-label font-normal text-muted-foreground">{label}</span>
    <div className="flex min-w-0 flex-wrap items-center gap-1.5">{children}</div>
  </div>
)

interface WakeupCreateFormProps {
  workspaceId: string
  issueId: string
  /** The id of the preselected agent, or an empty string. */
  defaultAgentId: string
  /** Called with true while the form must stay open. */
  onBusy?: (busy: boolean) => void
  /**
   * Called by the cancel button and after the rule has been created, but not when creating it
   * fails.
   */
  onClose: () => void
  /** Whether the form is in a dialog instead of a popover. */
  inDialog?: boolean
}

/** Form for a new wakeup rule. */
export function WakeupCreateForm({
  workspaceId,
  issueId,
  defaultAgentId,
  onBusy,
  onClose,
  inDialog = false,
}: WakeupCreateFormProps) {
  const { t } = useT('issues')
  const wakeupText = useWakeupText()
  const timezone = useViewingTimezone()
  // The initial draft is built once, on mount. A later change of the default agent or the time
  // zone doesn't reset what the user has entered.
  const [held, setHeld] = useState(() => emptyWakeupDraft(defaultAgentId, timezone))
  const [error, setError] = useState('')
  const runnable = useRunnableAgents(workspaceId)
  // Looks only among the agents that the user may wake, so it is undefined for any other agent and
  // while the list loads.
  const agent = runnable.find(({ id }) => id === held.agentId)
  // The controls and the submission use this copy, not the held state. If the held agent 'a1' is
  // not in the runnable list, the copy has an empty id; once the list contains 'a1', it appears as
  // selected without another pick, because the held state still has it.
  const draft = { ...held, agentId: agent?.id ?? '' }
  const issue = useIssue(workspaceId, issueId)
  const { data: properties } = useQuery(propertyListOptions(workspaceId))
  const { isPending, mutateAsync: create } = useCreateIssueWakeup(workspaceId, issueId)
  const [titleId, timeId, instructionId, untilId, errorId] = [useId(), useId(), useId(), useId(), useId()]
  const text = (key: string) => t(($) => $.wakeups.create[key])

  // Merges into the latest state rather than the rendered one, so several updates in one event
  // don't overwrite each other. The error goes away because it described the draft before the
  // change.
  const update: UpdateWakeupDraft = (changes) => {
    setHeld((before) => ({ ...before, ...changes }))
    setError('')
  }

  // The order matters. The two known codes come first, so they keep their own text even if the
  // response is a 403. Any other 403 gets the general text, and the remaining failures go to the
  // shared wakeup texts with the general one as fallback.
  const failureText = (failure: unknown): string => {
    const code = errorCode(failure)
    if (code === 'wakeup_capacity_exceeded') return text('capacity_error')
    if (code === 'wakeup_agent_not_invocable') return text('agent_error')
    const isRefused = hasStatus(failure, 403)
    return isRefused ? text('error') : wakeupText.error(failure, text('error'))
  }

  const submit = async () => {
    // The send key calls this function directly, without the submit button, so the button's
    // loading state alone would not stop a second request.
    if (isPending) return
    // The type is found only if the target is a property that has been loaded. For a status key or
    // a label id no property matches, and undefined is passed on.
    const propertyType = properties?.find(({ id }) => id === draft.fieldTarget)?.type
    // The current time is read at submission, so times are judged by that moment and not by when
    // the form was opened.
    const input = buildWakeupInput(draft, new Date(), propertyType)
    // A string is an error code. Returning here sends no request and leaves the busy state
    // untouched.
    if (typeof input === 'string') {
      setError(t(draftErrors[input]))
      return
    }
    // Set before the request and reset in the finally block, so a failure can't leave the owner
    // holding the form open.
    onBusy?.(true)
    try {
      // Waits for the server before closing. The close callback runs while the busy signal is
      // still true, as the finally block comes after it, so an owner must not ignore this call for
      // being busy.
      await create(input)
      onClose()
    } catch (failure) {
      // The draft is left as it is, so the user can correct it and submit again.
      setError(failureText(failure))
    } finally {
      onBusy?.(false)
    }
  }

  // Each title component belongs to its own kind of container, so the choice must match where the
  // form is rendered.
  const Title = inDialog ? DialogTitle : PopoverTitle
  // Set only when an agent is assigned. It is undefined for a member or a squad, for an unassigned
  // issue and while the issue loads. The hint about comments below depends on it.
  const assigneeAgentId = issue?.assignee_type === 'agent' ? (issue.assignee_id ?? undefined) : undefined
  // Which rows appear depends on the draft: the end date only for recurring rules, and the count,
  // waiting time and timeout rows only for event conditions, with the maximum count just in
  // continuous mode. Hiding a row doesn't clear its field, so a value returns when the user
  // switches back. Browser validation is turned off, which leaves the checks to the submit
  // function and its own messages.
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the send key works in every field
    <form
      noValidate
      aria-labelledby={titleId}
      className="flex min-w-0 flex-col gap-3"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a new page.
        event.preventDefault()
        void submit()
      }}
      onKeyDown={(event) => handleSendKey(event, () => void submit())}
    >
      <Title id={titleId}>{text('title')}</Title>
      {inDialog && issue && <DialogDescription>{`${issue.identifier} · ${issue.title}`}</DialogDescription>}
      <Row label={text('when')}>
        <ConditionMenu value={draft.condition} onChange={(condition) => update({ condition })} />
        <ConditionParams
          draft={draft}
          update={update}
          workspaceId={workspaceId}
          issueId={issueId}
          onBusy={(busy) => onBusy?.(busy)}
        />
        {draft.condition === 'at' && draft.atPreset === 'custom' && (
          <Input
            ref={focusOnMount}
            type="datetime-local"
            id={timeId}
            aria-label={t(($) => $.wakeups.local_time, { timezone: browserTimezone() })}
            value={draft.atCustom}
            onChange={({ target }) => update({ atCustom: target.value })}
          />
        )}
      </Row>
      <Row label={text('wake')}>
        <AgentChoice
          workspaceId={workspaceId}
          value={draft.agentId}
          onChange={(agentId) => update({ agentId })}
          placeholder={text('choose_agent')}
          runnableOnly
        />
        {agent && wakesAssigneeOnComments(draft, assigneeAgentId) && (
          <p className="text-caption text-muted-foreground">
            {t(($) => $.wakeups.create.assignee_comment_hint, { name: agent.name })}
          </p>
        )}
      </Row>
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={instructionId}>{t(($) => $.wakeups.instruction_title)}</Label>
        <Textarea
          id={instructionId}
          rows={3}
          className="max-h-[30vh] resize-y"
          placeholder={text('instruction_placeholder')}
          readOnly={isPending}
          value={draft.instruction}
          onChange={({ target }) => update({ instruction: target.value })}
        />
        <FormTextCopy id={`wakeup/new/${issueId}`} saved="" text={draft.instruction} />
      </div>
      {draft.condition === 'recurring' && (
        <div className="grid grid-cols-[6.5rem_minmax(0,1fr)] items-center gap-x-2">
          <Label htmlFor={untilId} className="font-normal text-muted-foreground">
            {text('until')}
          </Label>
          <Input
            id={untilId}
            type="date"
            className="w-fit"
            value={draft.until}
            onChange={({ target }) => update({ until: target.value })}
          />
        </div>
      )}
      {isEventCondition(draft.condition) && (
        <>
          <Row label={text('trigger_count')}>
            <Segmented
              label={text('trigger_count')}
              value={draft.mode}
              options={[
                { value: 'once', label: t(($) => $.wakeups.once) },
                { value: 'continuous', label: t(($) => $.wakeups.continuous) },
              ]}
              onChange={(mode) => update({ mode })}
            />
          </Row>
          {draft.mode === 'continuous' && (
            <Row label={text('max_fires')}>
              <PillMenu
                label={text('max_fires')}
                value={String(draft.maxFires)}
                options={numberOptions(WAKEUP_MAX_FIRES, (count) =>
                  t(($) => $.wakeups.create.max_fires_times, { count }),
                )}
                onChange={(next) => update({ maxFires: Number(next) })}
              />
            </Row>
          )}
          <Row label={text('max_wait')}>
            <PillMenu
              label={text('max_wait')}
              value={String(draft.waitDays)}
              options={numberOptions(WAKEUP_WAIT_DAYS, (count) => t(($) => $.wakeups.create.wait_days, { count }))}
              onChange={(next) => update({ waitDays: Number(next) })}
            />
          </Row>
          <Row label={text('on_timeout')}>
            <PillMenu
              label={text('on_timeout')}
              value={draft.onTimeout}
              options={[
                {
                  value: 'wake',
                  label: t(($) => $.wakeups.create.timeout_wake, { agent: agent?.name ?? text('the_agent') }),
                },
                { value: 'end', label: text('timeout_end') },
              ]}
              onChange={(onTimeout) => update({ onTimeout })}
            />
          </Row>
        </>
      )}
      {error && <FieldError id={errorId}>{error}</FieldError>}
      <footer className="flex flex-wrap items-center gap-2">
        <span className="flex flex-[1_1_13rem] items-center gap-1.5 text-caption text-muted-foreground">
          <Info size={12} aria-hidden className="flex-none" />
          {text('on_behalf')}
        </span>
        <div className="ml-auto flex gap-2">
          <Button variant="ghost" size="sm" disabled={isPending} onClick={onClose}>
            {text('cancel')}
          </Button>
          <Button type="submit" size="sm" loading={isPending}>
            {isPending ? text('submitting') : text('submit')}
            {!isPending && <ActionShortcutKeycaps action="send" className="max-sm:hidden" />}
          </Button>
        </div>
      </footer>
    </form>
  )
}
