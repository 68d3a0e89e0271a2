/*
 * Turns the selected text into a sub-issue of the current issue. A click takes title and
 * description from the selection, tracks the selected range, looks up the parent's project and
 * sends the request. When the answer arrives, a mention replaces the tracked range, wherever edits
 * have moved it. Until then the text stays, so a failure loses nothing.
 */
import { useCreateIssue } from '@quorvel/core/issues/mutations/create-issue.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useQueryClient } from '@tanstack/react-query'
import type { Editor, Range } from '@tiptap/core'
import { TextSelection } from '@tiptap/pm/state'
import { ListPlus } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { selectedTitle } from './selected-title.ts'
import { ToolbarToggle } from './toolbar-toggle.tsx'
import { trackSelection } from './track-selection.ts'

interface CreateSubIssueButtonProps {
  editor: Editor
  parentId: string
}

/**
 * The range must fit the current document. A selection that overlaps it moves behind the mention
 * and its space, while one elsewhere is left to the user. `map(to)` gives the end of the inserted
 * content.
 */
function putMention({ state, view }: Editor, { from, to }: Range, id: string, label: string): void {
  const { tr, schema, selection } = state
  tr.replaceWith(from, to, [schema.node('mention', { id, label, type: 'issue' }), schema.text(' ')])
  // Deselect the mention, because typing would replace it.
  if (!selection.empty && selection.from < to && selection.to > from)
    tr.setSelection(TextSelection.near(tr.doc.resolve(tr.mapping.map(to)), -1)).scrollIntoView()
  view.dispatch(tr)
}

/** Creates a sub-issue with the selected text as title, and replaces the text by a mention of it. */
export function CreateSubIssueButton({ editor, parentId }: CreateSubIssueButtonProps) {
  const { t } = useT('editor')
  const report = useReportedChange()
  const cache = useQueryClient()
  const parentOptions = issueDetailOptions(useWorkspaceId(), parentId)
  const { mutateAsync: createIssue } = useCreateIssue()
  const [isPending, setIsPending] = useState(false)

  async function create() {
    // Read before any waiting, so later typing doesn't change what is sent.
    const { title, description } = selectedTitle(editor.state)
    if (isPending || !title) return
    setIsPending(true)
    // Focused now, because when the response arrives the user may be typing elsewhere.
    editor.view.focus()
    const selected = trackSelection(editor)
    await report(
      async () => {
        // The sub-issue belongs to its parent's project. Otherwise, text from a private project would be visible to everybody.
        const { project_id: projectId } = await cache.fetchQuery(parentOptions)
        // A parent without a project, or text without a description, leaves the field out.
        const { id, identifier } = await createIssue({
          title,
          parent_issue_id: parentId,
          ...(projectId && { project_id: projectId }),
          ...(description && { description }),
        })
        // The editor may have closed during the request. The sub-issue exists all the same, so
        // success is still reported.
        if (!editor.isDestroyed) putMention(editor, selected, id, identifier)
        toast.success(t(($) => $.bubble_menu.sub_issue.created, { identifier }))
      },
      t(($) => $.bubble_menu.sub_issue.create_failed),
    )
    // `report` shows a failure instead of throwing it, so tracking also ends and the button works
    // again after a failed request.
    selected.stop()
    setIsPending(false)
  }
  return (
    <ToolbarToggle
      label={t(($) => $.bubble_menu.sub_issue.tooltip)}
      pressed={false}
      disabled={isPending}
      onClick={() => void create()}
    >
      {isPending ? <Spinner /> : <ListPlus size={16} />}
    </ToolbarToggle>
  )
}
