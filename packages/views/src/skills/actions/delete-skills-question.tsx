/*
 * Asks for confirmation before skills are deleted and picks its texts by the number of skills and,
 * for a single one, by whether agents use it. It deletes nothing itself: the open state, the
 * failure text and `onConfirm` go straight through to `Confirm`, so the caller's handler does the
 * work.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Alert } from '@quorvel/ui/components/alert.tsx'
import { Trash2 } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Confirm } from '../../modals/confirm.tsx'

interface DeleteSkillsQuestionProps extends Pick<
  ComponentProps<typeof Confirm>,
  'open' | 'onOpenChange' | 'failure' | 'onConfirm'
> {
  skills: readonly { name: string; agentCount: number }[]
}

/** The confirmation dialog for deleting skills, used by the list and by a skill's page. */
export function DeleteSkillsQuestion({ skills, ...props }: DeleteSkillsQuestionProps) {
  const { t } = useT('skills')
  const [first] = skills
  const { name = '', agentCount = 0 } = first ?? {}
  const count = skills.length
  // Several skills are only counted; agents are mentioned for a single skill alone. Two skills
  // give `{ count: 2 }`, while one skill with 3 agents gives its name and `count: 3`.
  const description =
    count > 1
      ? t(($) => $.actions.delete_dialog_desc, { count })
      : agentCount > 0
        ? t(($) => $.detail.delete_dialog.description_with_agents, { name, count: agentCount })
        : t(($) => $.detail.delete_dialog.description_no_agents, { name })
  return (
    <Confirm
      {...props}
      title={count > 1 ? t(($) => $.actions.delete_dialog_title, { count }) : t(($) => $.detail.delete_dialog.title)}
      description={description}
      cancelLabel={t(($) => $.detail.delete_dialog.cancel)}
      confirmLabel={t(($) => $.detail.delete_dialog.confirm)}
      busyLabel={t(($) => $.detail.delete_dialog.deleting)}
      icon={<Trash2 />}
      destructive
    >
      <Alert role="note" variant="destructive">
        {t(($) => $.detail.delete_dialog.warning)}
      </Alert>
    </Confirm>
  )
}
