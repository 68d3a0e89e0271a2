import { useT } from '@quorvel/core/lib/use-t.ts'
import { PROJECT_PRIORITY_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import type { IssuePriority } from '@quorvel/core/types/issue.ts'
import { useMemo } from 'react'

/** The text colour for each priority. `PriorityIcon` has its own colours. */
export const PROJECT_PRIORITY_CONFIG: Record<IssuePriority, { textColor: string }> = {
  urgent: { textColor: 'text-foreground' },
  high: { textColor: 'text-foreground' },
  medium: { textColor: 'text-foreground' },
  low: { textColor: 'text-foreground' },
  none: { textColor: 'text-muted-foreground' },
}

/** Accepts unknown priorities, which a newer server can send. */
export const projectPriorityTextColor = (priority: string): string =>
  Object.hasOwn(PROJECT_PRIORITY_CONFIG, priority)
    ? PROJECT_PRIORITY_CONFIG[priority as IssuePriority].textColor
    : 'text-muted-foreground'

/** Returns the labels by priority. If one is missing, show the priority's key. */
export function useProjectPriorityLabels(): Readonly<Record<string, string>> {
  const { t } = useT('projects')
  return useMemo(
    () => Object.fromEntries(PROJECT_PRIORITY_ORDER.map((priority) => [priority, t(($) => $.priority[priority])])),
    [t],
  )
}
