import { useCreateIssue } from '@quorvel/core/issues/mutations/create-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import type { Editor, Range } from '@tiptap/core'
import { TextSelection } from '@tiptap/pm/state'
import { ListPlus } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { selectedTitle } from './selected-title.ts'
import { ToolbarToggle } from './toolbar-toggle.tsx'
import { trackSelection } from './track-selection.ts'

interface CreateSubIssueButtonProps {
  editor: Editor
  parentId: string
}

function putMention({ state, view }: Editor, { from, to }: Range, id: string, label: string): void {
  const { tr, schema, selection } = state
  tr.replaceWith(from, to, [schema.node('mention', { id, label, type: 'issue' }), schema.text(' ')])
  // Left selected, the mention would go with the next letter.
  if (!selection.empty && selection.from < to && selection.to > from)
    tr.setSelection(TextSelection.near(tr.doc.resolve(tr.mapping.map(to)), -1)).scrollIntoView()
  view.dispatch(tr)
}

/** Makes an issue of the selected words, which then name it in the text. */
export function CreateSubIssueButton({ editor, parentId }: CreateSubIssueButtonProps) {
  const { t } = useT('editor')
  const failureText = useFailureText()
  const { mutateAsync: createIssue } = useCreateIssue()
  const [isPending, setIsPending] = useState(false)

  async function create() {
    const { title, description } = selectedTitle(editor.state)
    if (isPending || !title) return
    setIsPending(true)
    // Now, as by the time of the answer somebody may be writing elsewhere.
    editor.view.focus()
    const selected = trackSelection(editor)
    try {
      const { id, identifier } = await createIssue({
        title,
        parent_issue_id: parentId,
        ...(description && { description }),
      })
      if (!editor.isDestroyed) putMention(editor, selected, id, identifier)
      toast.success(t(($) => $.bubble_menu.sub_issue.created, { identifier }))
    } catch (error) {
      toast.error(
        failureText(
          error,
          t(($) => $.bubble_menu.sub_issue.create_failed),
        ),
      )
    } finally {
      selected.stop()
      setIsPending(false)
    }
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
