import { useT } from '@quorvel/core/lib/use-t.ts'

/** Tag next to the title of an archived project. */
export function ArchivedProjectTag() {
  const { t } = useT('projects')
  return <span className="flex-none text-caption text-faint-foreground">{t(($) => $.archive.badge)}</span>
}
