/*
 * Provides what the edit dialogs for schedules and webhooks have in common: a hook that tracks and
 * saves changes, and a dialog that renders its state. The caller runs the hook, passes the result
 * as `form` and puts its own editor in `children`. On submit, the caller's `readChange` and the
 * hook's own fields are merged into a single update.
 */
import type { AutopilotTrigger, AutopilotTriggerInput } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useUpdateAutopilotTrigger } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useId, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { DialogForm } from '../modals/dialog-form.tsx'
import { useSingleChange } from '../platform/use-single-change.ts'

interface TriggerFormOptions {
  autopilotId: string
  trigger: AutopilotTrigger
  /**
   * Returns the changed fields, except for the name and the switch. Null prevents saving, and the editor then shows the
   * reason.
   */
  readChange: () => Promise<AutopilotTriggerInput | null>
  savedText: string
  failedText: string
  onClose: () => void
}

/** The shared state for editing schedules and webhooks: the name, the switch and saving. */
export function useTriggerForm({
  autopilotId,
  trigger,
  readChange,
  savedText,
  failedText,
  onClose,
}: TriggerFormOptions) {
  const { isRunning: isSaving, run } = useSingleChange()
  const { mutateAsync: update } = useUpdateAutopilotTrigger()
  // Kept in state, because a refetch must not affect which fields count as changed.
  const [saved] = useState({ label: trigger.label?.trim() ?? '', enabled: trigger.enabled })
  // Kept as typed; the text is trimmed only for comparing and sending.
  const [label, setLabel] = useState(trigger.label ?? '')
  const [enabled, setEnabled] = useState(saved.enabled)
  // Spreading `false` adds nothing, so only changed fields are included. With the saved name
  // "Daily", typing " Daily " gives no change, while clearing the field sends an empty label.
  const own: AutopilotTriggerInput = {
    ...(label.trim() !== saved.label && { label: label.trim() }),
    ...(enabled !== saved.enabled && { enabled }),
  }

  const save = async () => {
    const isSaved = await run(async () => {
      const change = await readChange()
      // Null stops before the update and the toast. An empty object is truthy and continues, so a
      // change of only the name or the switch is still sent.
      if (!change) return false
      // `own` comes last, so the name and the switch from this form win over the same keys in
      // `change`.
      await update({ autopilotId, triggerId: trigger.id, ...change, ...own })
      toast.success(savedText)
      return true
    }, failedText)
    // Without a saved change, the dialog stays open and keeps the input.
    if (isSaved) onClose()
  }
  // `hasOwnChange` covers only the name and the switch. Changes in the caller's editor aren't
  // known here.
  return { label, setLabel, enabled, setEnabled, isSaving, hasOwnChange: Object.keys(own).length > 0, save }
}

interface TriggerFormDialogProps {
  title: string
  labelPlaceholder: string
  form: ReturnType<typeof useTriggerForm>
  /**
   * The caller decides this; the dialog doesn't check `hasOwnChange` itself.
   */
  canSave: boolean
  onOpenChange: (open: boolean) => void
  /** The editor for the schedule or the webhook's filters. */
  children: ReactNode
}

export function TriggerFormDialog({
  title,
  labelPlaceholder,
  form,
  canSave,
  onOpenChange,
  children,
}: TriggerFormDialogProps) {
  const { t } = useT('autopilots')
  const labelId = useId()
  const switchId = useId()
  const { isSaving } = form
  // `open` is fixed, so the parent must unmount this component to close it when `onOpenChange`
  // reports false.
  return (
    <Dialog open onOpenChange={onOpenChange}>
      <DialogContent className="sm:max-w-lg">
        <DialogForm
          title={title}
          submitLabel={isSaving ? t(($) => $.edit_trigger_dialog.submitting) : t(($) => $.edit_trigger_dialog.submit)}
          isBusy={isSaving}
          disabled={!canSave}
          onSubmit={() => void form.save()}
        >
          {children}
          <Field>
            <FieldLabel htmlFor={labelId}>{t(($) => $.edit_trigger_dialog.label_field)}</FieldLabel>
            <Input id={labelId} value={form.label} placeholder={labelPlaceholder} onValueChange={form.setLabel} />
          </Field>
          <Field orientation="horizontal">
            <FieldLabel htmlFor={switchId}>{t(($) => $.edit_trigger_dialog.enabled_label)}</FieldLabel>
            <Switch
              id={switchId}
              aria-label={t(($) => $.edit_trigger_dialog.enabled_label)}
              checked={form.enabled}
              disabled={isSaving}
              onCheckedChange={form.setEnabled}
            />
          </Field>
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
