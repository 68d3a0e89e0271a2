import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { AutopilotInput, AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import {
  useCreateAutopilot,
  useCreateAutopilotTrigger,
  useUpdateAutopilot,
  useUpdateAutopilotTrigger,
} from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { mergeSet } from '@quorvel/core/drafts/merge-edit.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import { inThisWorkspace, useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { isProjectArchived } from '@quorvel/core/projects/project-rules.ts'
import {
  getDefaultScheduleConfig,
  parseCron,
  toCron,
  type ScheduleConfig,
} from '@quorvel/core/schedules/schedule-config.ts'
import { browserTimezone } from '@quorvel/core/schedules/time-zones.ts'
import { useQuery } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import type { AgentAssignee } from '../pickers/agent-picker.tsx'
import { scheduleFields, useScheduleSubmitGate } from '../schedule-editor/use-schedule-submit-gate.ts'

export interface AutopilotFields {
  title: string
  /** The prompt for the agent. Empty if there is none. */
  description: string
  project_id: string | null
  assignee_type: string
  assignee_id: string
  execution_mode: string
  subscriber_user_ids: readonly string[]
}

interface CreateMode {
  mode: 'create'
  /** The title and prompt of the selected template. */
  initial?: Pick<AutopilotFields, 'title' | 'description'>
  initialSchedule?: Partial<ScheduleConfig>
}

interface EditMode {
  mode: 'edit'
  autopilotId: string
  initial: AutopilotFields
  triggers: readonly AutopilotTrigger[]
  collaborators: readonly { user_id: string }[]
  canManageAccess: boolean
}

export type AutopilotDialogMode = CreateMode | EditMode

const emptyFields: AutopilotFields = {
  title: '',
  description: '',
  project_id: null,
  assignee_type: 'agent',
  assignee_id: '',
  execution_mode: 'create_issue',
  subscriber_user_ids: [],
}

const asMembers = (ids: readonly string[]) => ids.map((user_id) => ({ user_type: 'member', user_id }))

/** Returns the message for an autopilot that was saved although saving its schedule has failed. */
export function formatSchedulePartialFailureToast(t: Lookup, kind: 'create' | 'update', reason?: string): string {
  if (kind === 'create')
    return reason
      ? t(($) => $.dialog.toast_create_partial_with_reason, { reason })
      : t(($) => $.dialog.toast_create_partial)
  return reason
    ? t(($) => $.dialog.toast_update_partial_with_reason, { reason })
    : t(($) => $.dialog.toast_update_partial)
}

/** Returns a function that removes what the pickers no longer offer, such as an archived agent or a deleted project. */
function useOfferedFields(): (fields: AutopilotFields) => AutopilotFields {
  const { takesWork } = useActorName()
  const projects = useQuery(projectListOptions(useWorkspaceId())).data?.projects
  return (fields) => {
    const { assignee_type, assignee_id, project_id, subscriber_user_ids } = fields
    const isOffered = !projects || projects.some((one) => one.id === project_id && !isProjectArchived(one))
    return {
      ...fields,
      assignee_id: takesWork(assignee_type, assignee_id) === false ? '' : assignee_id,
      project_id: isOffered ? project_id : null,
      subscriber_user_ids: subscriber_user_ids.filter((id) => takesWork('member', id) !== false),
    }
  }
}

/** Returns the fields that have changed since the dialog was opened. `subscribers` are those that are saved now. */
function changesOf(fields: AutopilotFields, opened: AutopilotFields, subscribers: readonly string[]): AutopilotInput {
  const { assignee_type, assignee_id, execution_mode, project_id, subscriber_user_ids } = fields
  const hasNewAssignee = assignee_type !== opened.assignee_type || assignee_id !== opened.assignee_id
  return {
    ...(fields.title !== opened.title && { title: fields.title.trim() }),
    ...(fields.description !== opened.description && { description: fields.description.trim() || null }),
    ...(project_id !== opened.project_id && { project_id }),
    ...(hasNewAssignee && { assignee_type: assignee_type as AgentAssignee['type'], assignee_id }),
    ...(execution_mode !== opened.execution_mode && { execution_mode }),
    ...(subscriber_user_ids.join() !== opened.subscriber_user_ids.join() && {
      subscribers: asMembers(mergeSet(opened.subscriber_user_ids, subscriber_user_ids, subscribers)),
    }),
  }
}

function openingSchedule(dialog: AutopilotDialogMode, trigger: AutopilotTrigger | undefined): ScheduleConfig {
  const fallback = getDefaultScheduleConfig(browserTimezone())
  if (dialog.mode === 'create') return { ...fallback, ...dialog.initialSchedule }
  return trigger?.cron_expression ? parseCron(trigger.cron_expression, trigger.timezone || 'UTC') : fallback
}

interface AutopilotFormOptions {
  dialog: AutopilotDialogMode
  onClose: () => void
  /** Returns the current prompt from the editor. */
  readPrompt: (held: string) => string
  /** Called if a required field is empty. It must focus that field. */
  onMissing: (field: 'title' | 'assignee') => void
}

/** The state of the dialog for creating or editing an autopilot, with its submit function. */
export function useAutopilotForm({ dialog, onClose, readPrompt, onMissing }: AutopilotFormOptions) {
  const { t } = useT('autopilots')
  const showFailure = useFailureToast()
  const failureText = useFailureText()
  const gate = useScheduleSubmitGate(useWorkspaceId())
  const { mutateAsync: create } = useCreateAutopilot()
  const { mutateAsync: update } = useUpdateAutopilot()
  const { mutateAsync: createTrigger } = useCreateAutopilotTrigger()
  const { mutateAsync: updateTrigger } = useUpdateAutopilotTrigger()

  // Kept in state, because a refetch while the dialog is open must not affect which fields count as changed.
  const [opened] = useState(() => {
    const schedules = dialog.mode === 'edit' ? dialog.triggers.filter(({ kind }) => kind === 'schedule') : []
    const trigger = schedules.length === 1 ? schedules[0] : undefined
    return {
      fields: { ...emptyFields, ...dialog.initial },
      schedule: openingSchedule(dialog, trigger),
      triggerId: trigger?.id,
      scheduleCount: schedules.length,
    }
  })
  const [entered, setFields] = useState(opened.fields)
  const offered = useOfferedFields()
  // Only for new autopilots: a saved one can have a project that this user can't see, and must keep it.
  const fields = dialog.mode === 'create' ? offered(entered) : entered
  const [triggerKind, setTriggerKind] = useState<'schedule' | 'webhook'>('schedule')
  const [schedule, setSchedule] = useState(opened.schedule)
  const [isScheduleAdded, setScheduleAdded] = useState(false)
  const [showErrors, setShowErrors] = useState(false)
  const [isSubmitting, setSubmitting] = useState(false)
  const running = useRef(false)
  const [createdTrigger, setCreatedTrigger] = useState<AutopilotTrigger>()

  const isScheduleChanged =
    toCron(schedule) !== toCron(opened.schedule) || schedule.timezone !== opened.schedule.timezone
  const writesSchedule =
    dialog.mode === 'create' ? triggerKind === 'schedule' : opened.triggerId ? isScheduleChanged : isScheduleAdded
  const missing = { title: fields.title.trim() === '', assignee: fields.assignee_id === '' }

  /** Sends a request. Resolves to undefined on success and otherwise to the error message, which can be empty. */
  const attempt = async (write: () => Promise<unknown>): Promise<string | undefined> => {
    try {
      await write()
      return undefined
    } catch (error) {
      return failureText(error)
    }
  }

  async function submitNew(description: string) {
    const { title, project_id, assignee_type, assignee_id, execution_mode, subscriber_user_ids } = fields
    const created = await create({
      title: title.trim(),
      ...(description.trim() && { description: description.trim() }),
      project_id,
      assignee_type: assignee_type as AgentAssignee['type'],
      assignee_id,
      execution_mode,
      subscribers: asMembers(subscriber_user_ids),
    })
    let webhook: AutopilotTrigger | undefined
    const failure = await attempt(async () => {
      if (triggerKind === 'webhook') webhook = await createTrigger({ autopilotId: created.id, kind: 'webhook' })
      else await createTrigger({ autopilotId: created.id, kind: 'schedule', ...scheduleFields(schedule) })
    })
    if (webhook) setCreatedTrigger(webhook)
    else onClose()
    if (failure === undefined) toast.success(t(($) => $.dialog.toast_created))
    else toast.error(formatSchedulePartialFailureToast(t, 'create', failure))
  }

  async function submitChange({ autopilotId, initial }: EditMode, description: string) {
    const changes = changesOf({ ...fields, description }, opened.fields, initial.subscriber_user_ids)
    await update({ id: autopilotId, ...changes })
    const failure = await attempt(async () => {
      if (!writesSchedule) return
      const { triggerId } = opened
      if (triggerId) await updateTrigger({ autopilotId, triggerId, ...scheduleFields(schedule) })
      else await createTrigger({ autopilotId, kind: 'schedule', ...scheduleFields(schedule) })
    })
    onClose()
    if (failure === undefined) toast.success(t(($) => $.dialog.toast_updated))
    else toast.error(formatSchedulePartialFailureToast(t, 'update', failure))
  }

  const submit = async () => {
    if (running.current) return
    if (missing.title || missing.assignee) {
      setShowErrors(true)
      onMissing(missing.title ? 'title' : 'assignee')
      return
    }
    // A ref, because Enter can be pressed again before the next render.
    running.current = true
    setSubmitting(true)
    // Must be read before the first `await`, because the editor returns unreported changes only once. The text is kept for
    // another attempt.
    const description = readPrompt(fields.description)
    const save = inThisWorkspace(() =>
      dialog.mode === 'create' ? submitNew(description) : submitChange(dialog, description),
    )
    setFields((held) => ({ ...held, description }))
    try {
      if (writesSchedule && !(await gate.ensureAccepted(schedule))) return
      await save()
    } catch (error) {
      const otherwise =
        dialog.mode === 'create' ? t(($) => $.dialog.toast_create_failed) : t(($) => $.dialog.toast_update_failed)
      showFailure(error, otherwise)
    } finally {
      running.current = false
      setSubmitting(false)
    }
  }

  return {
    fields,
    set: (change: Partial<AutopilotFields>) => setFields((held) => ({ ...held, ...change })),
    triggerKind,
    setTriggerKind,
    schedule,
    setSchedule: (next: ScheduleConfig) => {
      gate.clearRejection()
      setSchedule(next)
    },
    onValidityChange: gate.onValidityChange,
    scheduleCount: opened.scheduleCount + (isScheduleAdded ? 1 : 0),
    addSchedule: () => setScheduleAdded(true),
    missing: { title: showErrors && missing.title, assignee: showErrors && missing.assignee },
    canSubmit: !isSubmitting && (!writesSchedule || gate.scheduleValid),
    isSubmitting,
    submit: () => void submit(),
    /** The webhook trigger of the autopilot that was just created. The dialog then shows its URL. */
    createdTrigger,
  }
}
export type AutopilotForm = ReturnType<typeof useAutopilotForm>
