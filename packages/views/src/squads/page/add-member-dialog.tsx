import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent, SquadMember } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useId, useState } from 'react'
import { DialogForm } from '../../modals/dialog-form.tsx'
import type { ActorChoice } from '../../actors/actor-sections.tsx'
import { FormActorPicker } from '../../actors/form-actor-picker.tsx'
import { useSingleChange } from '../../platform/use-single-change.ts'

interface AddMemberDialogProps {
  /** The members of the workspace that are not in the squad yet. */
  availableMembers: readonly Member[]
  availableAgents: readonly Agent[]
  onClose: () => void
  /** Must reject if the request fails. */
  onSubmit: (member: SquadMember) => Promise<unknown>
}

interface Target extends ActorChoice {
  type: SquadMember['member_type']
}

export function AddMemberDialog({ availableMembers, availableAgents, onClose, onSubmit }: AddMemberDialogProps) {
  const { t } = useT('squads')
  const [targetId, roleId] = [useId(), useId()]
  const [target, setTarget] = useState<Target>()
  const [role, setRole] = useState('')
  const [isPicking, setPicking] = useState(false)
  /** Opens the list when the dialog has focused its button, so that a name can be typed at once. */
  const pickFirst = () => {
    // The dialog also takes the focus when its tab is shown again. By then, a member may have been chosen.
    setPicking(!target)
    return true
  }
  const { isRunning, run } = useSingleChange()
  const submit = async () => {
    if (!target) return
    const isAdded = await run(
      () => onSubmit({ member_type: target.type, member_id: target.id, role }),
      t(($) => $.add_member_dialog.failed),
    )
    if (isAdded) onClose()
  }
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent initialFocus={pickFirst}>
        <DialogForm
          title={t(($) => $.add_member_dialog.title)}
          description={t(($) => $.add_member_dialog.description)}
          cancelLabel={t(($) => $.add_member_dialog.cancel)}
          submitLabel={t(($) => $.add_member_dialog.add)}
          isBusy={isRunning}
          disabled={!target}
          onCancel={onClose}
          onSubmit={() => void submit()}
        >
          <div className="flex flex-col gap-1.5">
            <span id={targetId} className="text-label">
              {t(($) => $.add_member_dialog.label_member)}
            </span>
            <FormActorPicker<Target>
              labelId={targetId}
              sections={[
                {
                  label: t(($) => $.add_member_dialog.members_section),
                  choices: availableMembers.map(({ user_id, name }) => ({ type: 'member', id: user_id, name })),
                },
                {
                  label: t(($) => $.add_member_dialog.agents_section),
                  choices: availableAgents.map(({ id, name }) => ({ type: 'agent', id, name })),
                },
              ]}
              chosen={target}
              placeholder={t(($) => $.add_member_dialog.select_target)}
              searchPlaceholder={t(($) => $.add_member_dialog.search_placeholder)}
              open={isPicking}
              onOpenChange={setPicking}
              onPick={setTarget}
            >
              <span className="min-w-0 truncate">{target?.name}</span>
              <span className="flex-1 text-caption text-muted-foreground">
                {target && t(($) => $.member_type[target.type])}
              </span>
            </FormActorPicker>
          </div>
          <Field>
            <FieldLabel htmlFor={roleId}>
              {t(($) => $.add_member_dialog.label_role)}{' '}
              <span className="font-normal text-muted-foreground">{t(($) => $.add_member_dialog.label_optional)}</span>
            </FieldLabel>
            <Input
              id={roleId}
              value={role}
              placeholder={t(($) => $.add_member_dialog.role_placeholder)}
              onValueChange={setRole}
            />
          </Field>
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
