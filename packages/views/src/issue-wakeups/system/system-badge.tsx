import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'

/** Marks the rules that come with the product. */
export function SystemBadge() {
  const { t } = useT('issues')
  return <Badge variant="secondary">{t(($) => $.wakeups.system.badge)}</Badge>
}
