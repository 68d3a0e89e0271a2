/*
 * Lets users who may edit change the issue prefix, and shows it as plain text to others. Typing
 * changes only the draft. Enter and blur both call `performPrefixSave`, which must therefore cope
 * with being called twice for one edit. The status runs from saving to saved or error, and also
 * makes the field read-only during a save.
 */
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { updateWorkspace } from '@quorvel/core/workspace/update-workspace.ts'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { IssuePrefixInput } from '../../workspace/issue-prefix-input.tsx'
import { AutoSaveState } from '../auto-save/auto-save-state.tsx'
import type { AutoSaveStatus } from '../auto-save/auto-saver.ts'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { ReadOnlyText } from './read-only-text.tsx'

interface IssuePrefixSectionProps {
  workspace: Workspace
  canEdit: boolean
}

/** The prefix of the workspace's issue identifiers. Saved on Enter or blur, not while typing. */
export function IssuePrefixSection({ workspace, canEdit }: IssuePrefixSectionProps) {
  const { t } = useT('settings')
  const showFailure = useFailureToast()
  const cache = useQueryClient()
  const { id, issue_prefix: saved } = workspace
  const { draft, edit, save } = useMergedDraft(saved)
  const [status, setStatus] = useState<AutoSaveStatus>('idle')
  const label = t(($) => $.workspace.issue_prefix_label)

  const performPrefixSave = async () => {
    // Blur can follow Enter while the request is still running. The second call ends here instead
    // of sending the prefix again.
    if (status === 'saving') return
    // An empty or unchanged draft sends no request. An empty field goes back to the saved prefix,
    // and an earlier error is cleared because nothing is left to save. Blur after Escape ends here
    // too, since Escape has reset the draft.
    if (draft === '' || draft === saved) {
      edit(() => saved)
      if (status === 'error') setStatus('idle')
      return
    }
    setStatus('saving')
    try {
      await save((issue_prefix) => updateWorkspace(cache, id, { issue_prefix }))
      // Refetch all issues, because the server derives their identifiers from the prefix.
      await refreshAndWait(cache, [issueKeys.all(id)])
      // Set only after the refetch as well, so the field stays read-only until then.
      setStatus('saved')
    } catch (error) {
      // The draft isn't reset here, so Enter or blur can try the same prefix again.
      setStatus('error')
      showFailure(
        error,
        t(($) => $.workspace.toast_save_failed),
      )
    }
  }
  // The example in the description follows the typing: a draft of "ENG" gives "ENG-123". While the
  // field is empty, it uses the saved prefix.
  return (
    <SettingsSection
      anchor="issue-prefix"
      title={label}
      description={t(($) => $.workspace.issue_prefix_hint, { example: `${draft || saved}-123` })}
      action={<AutoSaveState status={status} />}
    >
      <div className="mt-2">
        {canEdit ? (
          <form
            onSubmit={(event) => {
              // Stops the browser's own form submission, which would load the page anew.
              event.preventDefault()
              void performPrefixSave()
            }}
            {...((draft === saved || status === 'saving') && KEEPS_TEXT)}
          >
            <IssuePrefixInput
              className="max-w-40"
              aria-label={label}
              readOnly={status === 'saving'}
              value={draft}
              onValueChange={(next) => edit(() => next)}
              onBlur={() => void performPrefixSave()}
              onKeyDown={({ key }) => key === 'Escape' && edit(() => saved)}
            />
          </form>
        ) : (
          <ReadOnlyText text={saved} />
        )}
      </div>
    </SettingsSection>
  )
}
