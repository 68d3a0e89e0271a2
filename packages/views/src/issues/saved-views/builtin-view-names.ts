import { BUILTIN_VIEW_KEYS, type BuiltinViewKey } from '@quorvel/core/issue-views/builtin-views.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Bell, CircleUserRound, Layers, type LucideIcon, Zap } from 'lucide-react'
import { useCallback } from 'react'

export const BUILTIN_VIEW_ICON: Record<BuiltinViewKey, LucideIcon> = {
  all_issues: Layers,
  my_work: CircleUserRound,
  working: Zap,
  subscribed: Bell,
}

interface BuiltinViewLabel {
  (key: BuiltinViewKey): string
  /** Returns the name of a built-in view, or undefined if the id belongs to a saved view. */
  (id: string): string | undefined
}

export function useBuiltinViewLabel(): BuiltinViewLabel {
  const { t } = useT('issues')
  return useCallback(
    (id: string) => {
      const key = BUILTIN_VIEW_KEYS.find((builtin) => builtin === id)
      return key && t(($) => $.views.builtin[key])
    },
    [t],
  ) as BuiltinViewLabel
}
