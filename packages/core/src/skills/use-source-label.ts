/*
 * Turns the source of a skill version into a translated label. Sources without a text of their own
 * share the label of an edit, so a new value from the server still shows something.
 */
import { useCallback } from 'react'
import type { SkillVersionSummary } from '../api/endpoints/skills.ts'
import { useT } from '../lib/use-t.ts'

type Version = Pick<SkillVersionSummary, 'source' | 'restored_from_version'>

/** Labels for what created a skill version: an edit, an import, a restore. */
export function useSourceLabel(): (version: Version) => string {
  const { t } = useT('skills')
  return useCallback(
    ({ source, restored_from_version: version }) => {
      switch (source) {
        case 'baseline':
        case 'create':
        case 'import':
        case 'refresh':
          return t(($) => $.detail.versions.source[source])
        case 'restore':
          // Without a version number the case falls through to the edit label below, because the
          // restore text needs the number.
          if (version !== null) return t(($) => $.detail.versions.source.restore, { version })
      }
      return t(($) => $.detail.versions.source.update)
    },
    [t],
  )
}
