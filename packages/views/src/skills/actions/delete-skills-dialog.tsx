import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { refreshSkillsAndAgents } from '@quorvel/core/skills/skill-cache.ts'
import type { SkillRow } from '@quorvel/core/skills/skill-list.ts'
import { useQueryClient } from '@tanstack/react-query'
import { toast } from 'sonner'
import { DeleteSkillsQuestion } from './delete-skills-question.tsx'

interface DeleteSkillsDialogProps {
  rows: readonly SkillRow[]
  wsId: string
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Called when all skills have been deleted. */
  onDeleted?: () => void
}

/** Confirms and deletes several skills, one after another. After an error, the dialog stays open for the remaining ones. */
export function DeleteSkillsDialog({ rows, wsId, open, onOpenChange, onDeleted }: DeleteSkillsDialogProps) {
  const { t } = useT('skills')
  const client = useQueryClient()
  const deleteAll = async () => {
    try {
      for (const { skill } of rows)
        await api.deleteSkill(skill.id).catch((error: unknown) => {
          // An earlier attempt has already deleted it.
          if (!hasStatus(error, 404)) throw error
        })
      toast.success(t(($) => $.actions.deleted_toast, { count: rows.length }))
      onDeleted?.()
    } finally {
      refreshSkillsAndAgents(client, wsId)
    }
  }
  return (
    <DeleteSkillsQuestion
      skills={rows.map(({ skill, agents }) => ({ name: skill.name, agentCount: agents.length }))}
      open={open}
      onOpenChange={onOpenChange}
      failure={t(($) => $.actions.delete_failed_toast)}
      onConfirm={deleteAll}
    />
  )
}
