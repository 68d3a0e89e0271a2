/*
 * Fetches one skill by its id and chooses between the working page and a fallback that covers
 * loading, failure and a missing skill. The choice rests on the query's data, the status of its
 * error, and a flag that `SkillPage` sets through `setDeleting` while it deletes the skill. The
 * fallback also receives the user's edited texts from the draft store, with an action that
 * discards them.
 */
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { skillDetailOptions } from '@quorvel/core/skills/skill-data.ts'
import { editedTexts, useSkillDrafts } from '@quorvel/core/skills/skill-draft.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { TextsOfDeleted } from '../../editor/unsaved-text/kept-text.tsx'
import { UnloadedObjectPage } from '../../layout/object-page/unloaded-object-page.tsx'
import { SKILL_LAYOUT_ID, SkillPage } from './skill-page.tsx'

/** Loads a skill and shows its page, or an error. Set `key` to the skill's id. */
export function SkillDetailPage({ skillId }: { skillId: string }) {
  const { t } = useT('skills')
  const paths = useWorkspacePaths()
  const { data: skill, error, isPending, refetch } = useQuery(skillDetailOptions(useWorkspaceId(), skillId))
  // While this page deletes its skill, the server may already report the skill as missing. The page still shows it
  // until it navigates away.
  const [isDeleting, setDeleting] = useState(false)
  const edits = useSkillDrafts((state) => state.edits[skillId])
  const segments = [{ href: paths.skills(), label: t(($) => $.page.title) }]
  // React Query keeps the last data when a refetch fails, so `skill` and `error` can both be set.
  // A refetch that fails with status 500 leaves the page and its editor in place, while a 404
  // replaces them with the fallback, unless the deletion was started here.
  if (skill && (!hasStatus(error, 404) || isDeleting))
    return <SkillPage skill={skill} segments={segments} setDeleting={setDeleting} />
  return (
    <UnloadedObjectPage
      type="skill"
      layoutId={SKILL_LAYOUT_ID}
      segments={segments}
      listHref={paths.skills()}
      isPending={isPending}
      isMissing={hasStatus(error, 404)}
      error={error}
      onRetry={() => void refetch()}
      unsavedTexts={
        <TextsOfDeleted
          texts={editedTexts(edits).map(({ part, path, text }) => ({
            label: path ?? t(($) => $.detail.save_bar.parts[part]),
            text,
          }))}
          discardLabel={t(($) => $.detail.save_bar.discard)}
          onDiscard={() => useSkillDrafts.getState().discard(skillId)}
        />
      }
      texts={{
        notFound: t(($) => $.detail.not_found),
        notFoundDescription: t(($) => $.detail.not_found_description),
        backToList: t(($) => $.detail.back_to_list),
        loadFailed: t(($) => $.detail.load_failed),
        retry: t(($) => $.page.list_error.retry),
      }}
    />
  )
}
