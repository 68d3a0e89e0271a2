/*
 * Edits a saved schedule trigger in a dialog. The stored cron expression is parsed once into
 * `saved`, the editor changes a copy of it, and the difference between the two decides what is
 * saved. The form shared by trigger dialogs handles the label and the saving, and asks
 * `readChange` for the schedule's part.
 */
import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { parseCron, toCron } from '@quorvel/core/schedules/schedule-config.ts'
import { useState } from 'react'
import { TriggerFormDialog, useTriggerForm } from '../trigger-form.tsx'
import { ScheduleEditor } from './schedule-editor.tsx'
import { scheduleFields, useScheduleSubmitGate } from './use-schedule-submit-gate.ts'

interface EditScheduleTriggerDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  autopilotId: string
  trigger: AutopilotTrigger
}

export const EditScheduleTriggerDialog = ({ open, ...props }: EditScheduleTriggerDialogProps) =>
  open && <EditScheduleTriggerDialogBody {...props} />

/** A separate component that is mounted on each opening, so that its state starts with the saved values. */
function EditScheduleTriggerDialogBody({
  onOpenChange,
  autopilotId,
  trigger,
}: Omit<EditScheduleTriggerDialogProps, 'open'>) {
  const { t } = useT('autopilots')
  const ws = useWorkspaceId()
  const gate = useScheduleSubmitGate(ws)
  // Kept in state without a setter, so the baseline stays as it was on opening even if `trigger`
  // is updated meanwhile.
  const [saved] = useState(() => parseCron(trigger.cron_expression ?? '', trigger.timezone || 'UTC'))
  const [schedule, setSchedule] = useState(saved)
  // Compares the cron text and not the objects, so a change that the user has undone counts as no
  // change. The time zone is compared separately, because the same expression means another moment
  // in another zone.
  const isChanged = toCron(schedule) !== toCron(saved) || schedule.timezone !== saved.timezone
  const form = useTriggerForm({
    autopilotId,
    trigger,
    // An empty object means that the schedule stays as it is, and the gate isn't asked. Null means
    // that the gate didn't accept the new schedule, so there are no fields to save.
    readChange: async () => {
      if (!isChanged) return {}
      return (await gate.ensureAccepted(schedule)) ? scheduleFields(schedule) : null
    },
    savedText: t(($) => $.edit_trigger_dialog.toast_updated),
    failedText: t(($) => $.edit_trigger_dialog.toast_update_failed),
    onClose: () => onOpenChange(false),
  })
  return (
    <TriggerFormDialog
      title={t(($) => $.edit_trigger_dialog.title)}
      labelPlaceholder={t(($) => $.edit_trigger_dialog.label_placeholder)}
      form={form}
      canSave={isChanged ? gate.scheduleValid : form.hasOwnChange}
      onOpenChange={onOpenChange}
    >
      <ScheduleEditor
        value={schedule}
        onChange={(next) => {
          // A rejection applied to the previous schedule and says nothing about the edited one.
          gate.clearRejection()
          setSchedule(next)
        }}
        wsId={ws}
        onValidityChange={gate.onValidityChange}
        disabled={form.isSaving}
      />
    </TriggerFormDialog>
  )
}
