import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'

/** Marks built-in rules. */
export function SystemBadge() {
  const { t } = useT('issues')
  return <Badge variant="secondary">{t(($) => $.wakeups.system.badge)}</Badge>
}
