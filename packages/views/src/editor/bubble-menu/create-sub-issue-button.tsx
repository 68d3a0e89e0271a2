import { useCreateIssue } from '@quorvel/core/issues/mutations/create-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/ui/spinner.tsx'
import type { Editor } from '@tiptap/core'
import { ListPlus } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureText } from '../../common/use-failure-text.ts'
import { selectedTitle } from './selected-title.ts'
import { ToolbarToggle } from './toolbar-toggle.tsx'
import { trackSelection } from './track-selection.ts'

interface CreateSubIssueButtonProps {
  editor: Editor
  parentId: string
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
    const selected = trackSelection(editor)
    try {
      const { id, identifier } = await createIssue({
        title,
        parent_issue_id: parentId,
        ...(description && { description }),
      })
      if (!editor.isDestroyed) {
        const { tr, schema } = editor.state
        const mention = schema.nodes['mention']!.create({ id, label: identifier, type: 'issue' })
        editor.view.dispatch(tr.replaceWith(selected.from, selected.to, [mention, schema.text(' ')]).scrollIntoView())
        editor.view.focus()
      }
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
