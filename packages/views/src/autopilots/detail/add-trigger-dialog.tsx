/*
 * Shows a form that adds a schedule or a webhook trigger to an existing autopilot. The chosen kind
 * decides which fields appear, whether the schedule gate has a say, and what is sent. Submitting
 * runs through the gate, then the mutation, then a toast, and the dialog closes after a success. A
 * refusal or failure leaves it open with everything the person entered.
 */
import { useCreateAutopilotTrigger } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { getDefaultScheduleConfig } from '@quorvel/core/schedules/schedule-config.ts'
import { browserTimezone } from '@quorvel/core/schedules/time-zones.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Clock, Webhook } from 'lucide-react'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { DialogForm } from '../../modals/dialog-form.tsx'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { ScheduleEditor } from '../schedule-editor/schedule-editor.tsx'
import { scheduleFields, useScheduleSubmitGate } from '../schedule-editor/use-schedule-submit-gate.ts'

interface AddTriggerDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  autopilotId: string
}

/** Adds a trigger to an autopilot. Mount it only while it is open, so that each opening starts with empty fields. */
export function AddTriggerDialog({ open, onOpenChange, autopilotId }: AddTriggerDialogProps) {
  const { t } = useT('autopilots')
  // `isSubmitting` comes from the same hook that runs the submission, so the button's text, the
  // busy form and the disabled editor all follow one state.
  const { isRunning: isSubmitting, run } = useSingleChange()
  const ws = useWorkspaceId()
  // The gate is used in three places that belong together: the editor reports its validity to it,
  // the submit button reads that validity, and `submit` asks it to accept the schedule.
  const gate = useScheduleSubmitGate(ws)
  const { mutateAsync: createTrigger } = useCreateAutopilotTrigger()
  // Kept apart from the schedule, so switching to webhook and back doesn't lose the schedule that
  // was entered.
  const [kind, setKind] = useState<'schedule' | 'webhook'>('schedule')
  // The function form makes React work out the default at mount and not at later renders. It
  // starts in the browser's time zone.
  const [schedule, setSchedule] = useState(() => getDefaultScheduleConfig(browserTimezone()))
  const [label, setLabel] = useState('')
  // The first id names the group around the toggle for screen readers; the second ties the label
  // to its input.
  const [kindId, labelId] = [useId(), useId()]

  const submit = async () => {
    const isAdded = await run(
      async () => {
        // Must come before the creation: returning false here ends the run without a trigger, a
        // toast or a closed dialog. A webhook skips the check, so a bad schedule left in the
        // hidden editor can't hold it up.
        if (kind === 'schedule' && !(await gate.ensureAccepted(schedule))) return false
        // Spreading `false` or an empty string adds no fields. A webhook is therefore sent without
        // schedule fields, and a label of blanks is left out instead of being sent as empty text:
        // "  " trims to "", while " Night " is sent as "Night".
        await createTrigger({
          autopilotId,
          kind,
          ...(kind === 'schedule' && scheduleFields(schedule)),
          ...(label.trim() && { label: label.trim() }),
        })
        toast.success(
          kind === 'schedule'
            ? t(($) => $.add_trigger_dialog.toast_added_schedule)
            : t(($) => $.add_trigger_dialog.toast_added_webhook),
        )
        return true
      },
      t(($) => $.add_trigger_dialog.toast_add_failed),
    )
    // Closes after the callback has returned true, so a schedule that was not accepted stays on
    // screen to be corrected.
    if (isAdded) onOpenChange(false)
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="sm:max-w-lg">
        <DialogForm
          title={t(($) => $.add_trigger_dialog.title)}
          submitLabel={isSubmitting ? t(($) => $.add_trigger_dialog.submitting) : t(($) => $.add_trigger_dialog.submit)}
          isBusy={isSubmitting}
          disabled={kind === 'schedule' && !gate.scheduleValid}
          onSubmit={() => void submit()}
        >
          <div role="group" aria-labelledby={kindId} className="flex flex-col gap-1.5">
            <span id={kindId} className="text-label">
              {t(($) => $.add_trigger_dialog.type_label)}
            </span>
            <SegmentedToggle
              value={kind}
              onChange={setKind}
              options={[
                [
                  'schedule',
                  <>
                    <Clock /> {t(($) => $.add_trigger_dialog.type_schedule)}
                  </>,
                ],
                [
                  'webhook',
                  <>
                    <Webhook /> {t(($) => $.add_trigger_dialog.type_webhook)}
                  </>,
                ],
              ]}
            />
          </div>
          {kind === 'schedule' ? (
            <ScheduleEditor
              value={schedule}
              onChange={(next) => {
                // A rejection belongs to the schedule that was submitted. It is dropped as soon as
                // the person changes something, so that it doesn't count against the new value.
                gate.clearRejection()
                setSchedule(next)
              }}
              wsId={ws}
              onValidityChange={gate.onValidityChange}
              disabled={isSubmitting}
            />
          ) : (
            <p className="text-muted-foreground">{t(($) => $.add_trigger_dialog.webhook_help)}</p>
          )}
          <Field>
            <FieldLabel htmlFor={labelId}>{t(($) => $.add_trigger_dialog.label_field)}</FieldLabel>
            <Input
              id={labelId}
              value={label}
              placeholder={t(($) => $.add_trigger_dialog.label_placeholder)}
              onValueChange={setLabel}
            />
          </Field>
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
