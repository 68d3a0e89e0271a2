import type { IssueWorkflow } from '@quorvel/core/api/endpoints/workflows.ts'
import { useDeleteIssueWorkflow } from '@quorvel/core/issue-workflows/workflow-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Copy, Ellipsis, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Confirm } from '../../modals/confirm.tsx'

interface WorkflowEditorMenuProps {
  workflow: IssueWorkflow
  canDuplicate: boolean
  canDelete: boolean
  onDuplicate: () => void
  onDeleted: () => void
}

export function WorkflowEditorMenu({
  workflow,
  canDuplicate,
  canDelete,
  onDuplicate,
  onDeleted,
}: WorkflowEditorMenuProps) {
  const { t } = useT('issues')
  const { mutateAsync: deleteWorkflow } = useDeleteIssueWorkflow()
  const [isAsking, setIsAsking] = useState(false)
  if (!canDuplicate && !canDelete) return null
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={<Button variant="ghost" size="icon-sm" aria-label={t(($) => $.workflows.editor.more)} />}
        >
          <Ellipsis />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          {canDuplicate && (
            <DropdownMenuItem onClick={onDuplicate}>
              <Copy />
              {t(($) => $.workflows.editor.duplicate)}
            </DropdownMenuItem>
          )}
          {canDelete && (
            <DropdownMenuItem variant="destructive" onClick={() => setIsAsking(true)}>
              <Trash2 />
              {t(($) => $.workflows.editor.delete)}
            </DropdownMenuItem>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <Confirm
        open={isAsking}
        onOpenChange={setIsAsking}
        title={t(($) => $.workflows.editor.delete_title)}
        description={t(($) => $.workflows.editor.delete_description)}
        cancelLabel={t(($) => $.workflows.editor.cancel)}
        confirmLabel={t(($) => $.workflows.editor.delete_confirm)}
        destructive
        failure={t(($) => $.workflows.editor.delete_failed)}
        onConfirm={async () => {
          await deleteWorkflow(workflow.id)
          onDeleted()
        }}
      />
    </>
  )
}
