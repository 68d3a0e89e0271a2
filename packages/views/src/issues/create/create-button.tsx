import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { isSourceMissing } from './create-issue-data.ts'
import type { ManualCreate } from './use-manual-create.ts'

export function CreateButton({ form: { uploads, submit, sent, data } }: { form: ManualCreate }) {
  const { t } = useT('modals')
  const { t: ofEditor } = useT('editor')
  const hasTitle = useIssueDraftStore(({ draft }) => (sent ?? draft).manual.title.trim() !== '')
  const isReady = hasTitle && !isSourceMissing(data)
  const isBusy = uploads.gate.uploading
  return (
    <Button
      loading={isBusy}
      // Looks disabled without a title, but can still be clicked. The click then moves the focus to the title.
      aria-disabled={!isReady || undefined}
      className={isReady || isBusy ? '' : 'opacity-50'}
      onClick={submit}
    >
      {isBusy ? ofEditor(($) => $.upload.in_progress) : t(($) => $.create_issue.submit)}
      {!isBusy && <ActionShortcutKeycaps action="send" className="max-sm:hidden" />}
    </Button>
  )
}
