import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { refreshSkillsAndAgents } from '@quorvel/core/skills/skill-cache.ts'
import type { SkillRow } from '@quorvel/core/skills/skill-list.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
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
  const showFailure = useFailureToast()
  const client = useQueryClient()
  const [isDeleting, setDeleting] = useState(false)
  const [deletedIds, setDeletedIds] = useState<ReadonlySet<string>>(() => new Set())
  // The rows that the dialog asks about. Deleted skills disappear from `rows` at once, but the question must not change
  // during the deletion or while the dialog closes.
  const [asked, setAsked] = useState(rows)
  if (open && !isDeleting && rows.length > 0 && rows !== asked) setAsked(rows)
  const left = asked.filter(({ skill }) => !deletedIds.has(skill.id))

  const deleteAll = async () => {
    if (isDeleting) return
    setDeleting(true)
    const deleted = new Set(deletedIds)
    try {
      for (const { skill } of left) {
        await api.deleteSkill(skill.id).catch((error: unknown) => {
          if (!hasStatus(error, 404)) throw error
        })
        deleted.add(skill.id)
      }
      toast.success(t(($) => $.actions.deleted_toast, { count: left.length }))
      onOpenChange(false)
      onDeleted?.()
    } catch (error) {
      setDeletedIds(deleted)
      showFailure(
        error,
        t(($) => $.actions.delete_failed_toast),
      )
    } finally {
      refreshSkillsAndAgents(client, wsId)
      setDeleting(false)
    }
  }
  return (
    <DeleteSkillsQuestion
      skills={left.map(({ skill, agents }) => ({ name: skill.name, agentCount: agents.length }))}
      open={open}
      isDeleting={isDeleting}
      onOpenChange={onOpenChange}
      onConfirm={() => void deleteAll()}
    />
  )
}
