import { useT } from '@quorvel/core/lib/use-t.ts'
import { Alert } from '@quorvel/ui/components/alert.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { Trash2 } from 'lucide-react'

interface DeleteSkillsQuestionProps {
  skills: readonly { name: string; agentCount: number }[]
  open: boolean
  isDeleting: boolean
  onOpenChange: (open: boolean) => void
  onConfirm: () => void
}

/** The confirmation dialog for deleting skills, used by the list and by a skill's page. */
export function DeleteSkillsQuestion({ skills, open, isDeleting, onOpenChange, onConfirm }: DeleteSkillsQuestionProps) {
  const { t } = useT('skills')
  const [first] = skills
  const { name = '', agentCount = 0 } = first ?? {}
  const count = skills.length
  const description =
    count > 1
      ? t(($) => $.actions.delete_dialog_desc, { count })
      : agentCount > 0
        ? t(($) => $.detail.delete_dialog.description_with_agents, { name, count: agentCount })
        : t(($) => $.detail.delete_dialog.description_no_agents, { name })
  return (
    <Dialog open={open} isBusy={isDeleting} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            {count > 1 ? t(($) => $.actions.delete_dialog_title, { count }) : t(($) => $.detail.delete_dialog.title)}
          </DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </DialogHeader>
        <Alert role="note" variant="destructive">
          {t(($) => $.detail.delete_dialog.warning)}
        </Alert>
        <DialogFooter>
          <Button variant="outline" disabled={isDeleting} onClick={() => onOpenChange(false)}>
            {t(($) => $.detail.delete_dialog.cancel)}
          </Button>
          <Button variant="destructive" loading={isDeleting} onClick={onConfirm}>
            <Trash2 />
            {isDeleting ? t(($) => $.detail.delete_dialog.deleting) : t(($) => $.detail.delete_dialog.confirm)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
