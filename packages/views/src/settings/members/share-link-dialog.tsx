import { createListed } from '@quorvel/core/api/create-listed.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field } from '@quorvel/ui/components/field.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { DialogForm } from '../../modals/dialog-form.tsx'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { SettingsSelect } from '../blocks/settings-select.tsx'
import { useRoleLabel } from './use-role-label.ts'

/** Link lifetimes in hours. */
const EXPIRIES = { '24h': 24, '7d': 168, '30d': 720, never: undefined }
type Expiry = keyof typeof EXPIRIES

interface ShareLinkDialogProps {
  ws: string
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Creates a link with which anyone can join the workspace. The selected options are kept for the next link. */
export function ShareLinkDialog({ ws, open, onOpenChange }: ShareLinkDialogProps) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  const { isRunning: isCreating, run } = useSingleChange()
  const roleLabel = useRoleLabel()
  const [role, setRole] = useState<'member' | 'admin'>('member')
  const [expiry, setExpiry] = useState<Expiry>('7d')

  const handleCreateShareLink = async () => {
    const hours = EXPIRIES[expiry]
    const isDone = await run(
      () =>
        createListed('createShareLink', [ws, { role, ...(hours !== undefined && { expires_in: hours }) }], (here) =>
          here.listShareLinks(ws),
        ),
      t(($) => $.members.toast_share_link_failed),
    )
    if (isDone) {
      refresh(cache, workspaceKeys.shareLinks(ws))
      onOpenChange(false)
      toast.success(t(($) => $.members.toast_share_link_created))
    }
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogForm
          title={t(($) => $.members.share_link_title)}
          description={t(($) => $.members.share_link_description)}
          cancelLabel={t(($) => $.members.confirm_cancel)}
          submitLabel={t(($) => $.members.share_link_create)}
          isBusy={isCreating}
          onCancel={() => onOpenChange(false)}
          onSubmit={() => void handleCreateShareLink()}
        >
          <Field>
            <span className="text-label">{t(($) => $.members.invite_role_label)}</span>
            <SettingsSelect
              label={t(($) => $.members.invite_role_label)}
              items={(['member', 'admin'] as const).map((value) => ({ value, label: roleLabel(value).label }))}
              value={role}
              disabled={isCreating}
              onChange={setRole}
            />
          </Field>
          <Field>
            <span className="text-label">{t(($) => $.members.expiry_label)}</span>
            <SettingsSelect
              label={t(($) => $.members.expiry_label)}
              items={(Object.keys(EXPIRIES) as Expiry[]).map((value) => ({
                value,
                label: t(($) => $.members[`expiry_${value}`]),
              }))}
              value={expiry}
              disabled={isCreating}
              onChange={setExpiry}
            />
          </Field>
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
