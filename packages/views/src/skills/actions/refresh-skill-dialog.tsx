/*
 * Asks before an imported skill is replaced by what its source holds now, and runs that refresh
 * itself. Confirming sends one request and hands the answer to `receiveSkill`, whose result
 * decides whether the local draft is dropped and the version list refreshed. Before that, the
 * dialog links to the source if it has an address, and adds a second warning if the draft store
 * holds edits for this skill.
 */
import { api } from '@quorvel/core/api/client.ts'
import type { SkillOrigin, SkillSummary } from '@quorvel/core/api/endpoints/skills.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { receiveSkill } from '@quorvel/core/skills/skill-cache.ts'
import { skillKeys } from '@quorvel/core/skills/skill-data.ts'
import { hasEdits, useSkillDrafts } from '@quorvel/core/skills/skill-draft.ts'
import { originSourceUrl } from '@quorvel/core/skills/skill-origin.ts'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { RefreshCw, TriangleAlert } from 'lucide-react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { midTruncate } from '../../projects/fields/github-short-label.ts'
import { useOriginTypeLabel } from '../skill-origin.tsx'

interface RefreshSkillDialogProps {
  skill: Pick<SkillSummary, 'id' | 'name'>
  origin: SkillOrigin
  wsId: string
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Updates an imported skill to the current version at its source. */
export function RefreshSkillDialog({ skill, origin, wsId, open, onOpenChange }: RefreshSkillDialogProps) {
  const { t } = useT('skills')
  const client = useQueryClient()
  const source = useOriginTypeLabel()(origin.type)
  // Looked up by skill id, so edits to other skills don't bring up the extra warning.
  const hasUnsavedEdits = useSkillDrafts(({ edits }) => hasEdits(edits[skill.id]))
  const address = originSourceUrl(origin)
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.detail.refresh.dialog.title)}
      description={t(($) => $.detail.refresh.dialog.description, { name: skill.name, source })}
      cancelLabel={t(($) => $.detail.refresh.dialog.cancel)}
      confirmLabel={t(($) => $.detail.refresh.dialog.confirm)}
      busyLabel={t(($) => $.detail.refresh.dialog.refreshing)}
      icon={<RefreshCw />}
      failure={t(($) => $.detail.refresh.toast_failed)}
      onConfirm={async () => {
        // If the request rejects, nothing below runs: the draft stays and no success toast
        // appears.
        const updated = await api.refreshSkill(skill.id)
        // Only a truthy result drops the draft and refreshes the versions. The toast appears
        // either way, because the request itself has succeeded by then.
        if (receiveSkill(client, wsId, skill.id, updated)) {
          // Read with `getState()`, because a hook can't be called in an event handler.
          useSkillDrafts.getState().discard(skill.id)
          refresh(client, skillKeys.versions(wsId, skill.id), { exact: true })
        }
        toast.success(t(($) => $.detail.refresh.toast_success, { source }))
      }}
    >
      {address && (
        <TooltipHint label={<span className="wrap-anywhere">{address}</span>}>
          <a
            href={address}
            target="_blank"
            rel="noopener noreferrer"
            className="w-fit max-w-full rounded-xs font-mono text-caption wrap-anywhere text-brand underline-offset-3 hover:underline"
          >
            {midTruncate(address, 60)}
          </a>
        </TooltipHint>
      )}
      <Notice tone="warning" icon={<TriangleAlert />}>
        {t(($) => $.detail.refresh.dialog.warning)}
        {hasUnsavedEdits && <p>{t(($) => $.detail.refresh.dialog.unsaved_warning)}</p>}
      </Notice>
    </Confirm>
  )
}
