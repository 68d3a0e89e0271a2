import { api } from '@quorvel/core/api/client.ts'
import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { receiveSkill } from '@quorvel/core/skills/skill-cache.ts'
import { skillDetailOptions, skillVersionsOptions } from '@quorvel/core/skills/skill-data.ts'
import { skillUpdateOf, useSkillDrafts, withEdits, type SkillDraft } from '@quorvel/core/skills/skill-draft.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'

interface SkillEditingOptions {
  skill: Skill
  wsId: string
  canEdit: boolean
  onOpenVersions: () => void
}

/** Manages the draft of a skill and saves it. */
export function useSkillEditing({ skill, wsId, canEdit, onOpenVersions }: SkillEditingOptions) {
  const { t } = useT('skills')
  const report = useReportedChange()
  const client = useQueryClient()
  const edits = useSkillDrafts((state) => state.edits[skill.id])
  const { draft, changed, replacesNewer } = useMemo(() => withEdits(skill, edits), [skill, edits])
  const [isSaving, setSaving] = useState(false)
  const isOver = edits !== undefined && changed.length === 0 && !isSaving
  useEffect(() => {
    // Edits that were taken back must not return when somebody else changes the same text.
    if (isOver) useSkillDrafts.getState().discard(skill.id)
  }, [isOver, skill.id])
  const versions = useQuery(skillVersionsOptions(wsId, skill.id))
  const latestVersion = versions.data && (versions.data[0]?.version ?? null)
  const change = useCallback(
    (next: (draft: SkillDraft) => Partial<SkillDraft>) => useSkillDrafts.getState().change(skill, next),
    [skill],
  )

  /** Fetches the number of the latest version. The cached list doesn't contain the version that was just saved. */
  const readNewestVersion = async (): Promise<number | undefined> => {
    const options = skillVersionsOptions(wsId, skill.id)
    await client.cancelQueries({ queryKey: options.queryKey, exact: true })
    const fresh = await client.fetchQuery({ ...options, staleTime: 0 }).catch(() => undefined)
    return fresh?.[0]?.version
  }

  const save = async () => {
    if (!canEdit || isSaving) return
    setSaving(true)
    await report(
      async () => {
        // Saving replaces the whole skill. The cached skill can be outdated after an outage, so the edits are applied to
        // the skill as the server has it now. Otherwise the save would undo what others have changed.
        const current = await client.fetchQuery({ ...skillDetailOptions(wsId, skill.id), staleTime: 0 })
        const next = withEdits(current, edits)
        // The page now has the newer skill and warns that saving overwrites somebody else's text. The person can decide
        // and save again.
        if (next.replacesNewer && !replacesNewer) return
        const saved = await api.updateSkill(skill.id, skillUpdateOf(next.draft))
        if (receiveSkill(client, wsId, skill.id, saved)) useSkillDrafts.getState().settle(edits ?? {}, saved)
        const version = await readNewestVersion()
        const action = { label: t(($) => $.detail.toast_view_history), onClick: onOpenVersions }
        if (version === undefined) toast.success(t(($) => $.detail.toast_saved))
        else if (version === latestVersion)
          toast.success(
            t(($) => $.detail.toast_saved),
            { action },
          )
        else
          toast.success(
            t(($) => $.detail.toast_saved_version, { version }),
            { action },
          )
      },
      t(($) => $.detail.toast_save_failed),
    )
    setSaving(false)
  }

  return {
    draft,
    changed: canEdit ? changed : [],
    replacesNewer: replacesNewer && !isSaving,
    /** Null if the skill has no versions yet, undefined while loading. */
    latestVersion,
    isSaving,
    change,
    save,
    discard: () => useSkillDrafts.getState().discard(skill.id),
  }
}
