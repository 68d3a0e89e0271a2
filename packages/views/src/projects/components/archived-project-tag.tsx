import { useT } from '@quorvel/core/lib/use-t.ts'

/** Beside the title of a project that has been put away. */
export function ArchivedProjectTag() {
  const { t } = useT('projects')
  return <span className="flex-none text-caption text-faint-foreground">{t(($) => $.archive.badge)}</span>
}
