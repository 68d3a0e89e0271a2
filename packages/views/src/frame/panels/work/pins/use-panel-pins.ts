import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { movedTo } from '@quorvel/core/lib/item-order.ts'
import { isPathWithin } from '@quorvel/core/paths/is-path-within.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { pinListOptions, useReorderPins } from '@quorvel/core/pins/pin-data.ts'
import type { Pin } from '@quorvel/core/types/workspace.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { useShownAhead } from '../use-shown-ahead.ts'

export interface PanelPins {
  /** All pinned issues and projects, in the user's order. */
  visible: readonly Pin[]
  /** The pins to render: the first `limit` ones, or all if `expanded` is true. */
  displayed: readonly Pin[]
  limit: number
  expanded: boolean
  setExpanded: (expanded: boolean) => void
  /** Whether the open page is one of the displayed pins. Then no other row of the panel is highlighted. */
  isActivePinnedRoute: boolean
  isPinActive: (pin: Pin) => boolean
  move: (id: string, over: string) => void
}

const noPins: Pin[] = []

/** Returns the pinned issues and projects. Pinned views are in the Views section instead. */
export function usePanelPins(
  wsId: string,
  userId: string | undefined,
  pathname: string,
  /** The open issue. Null if it is highlighted in another list. */
  currentIssueId: string | null,
): PanelPins {
  const paths = useWorkspacePaths()
  const { data = noPins } = useQuery(pinListOptions(wsId, userId ?? ''))
  const [pins, showAhead] = useShownAhead(data)
  const { mutate: reorder } = useReorderPins()
  const limit = useSidebarTreeStore((tree) => tree.pinnedLimit)
  const isCollapsed = useSidebarTreeStore((tree) => tree.pinnedCollapsed)
  const [expandedIn, setExpandedIn] = useState<string | null>(null)
  const expanded = expandedIn === wsId

  const visible = useMemo(() => pins.filter(({ item_type }) => item_type !== 'view'), [pins])
  const displayed = expanded ? visible : visible.slice(0, limit)
  const isPinActive = ({ item_type, item_id }: Pin) => {
    if (item_type === 'issue') return item_id === currentIssueId
    return isPathWithin(pathname, paths.projectDetail(item_id))
  }
  return {
    visible,
    displayed,
    limit,
    expanded,
    setExpanded: (next) => setExpandedIn(next ? wsId : null),
    isActivePinnedRoute: !isCollapsed && displayed.some(isPinActive),
    isPinActive,
    move(id, over) {
      const moved = movedTo(visible, id, over, (pin) => pin.id)
      if (!moved) return
      const order = [...moved, ...pins.filter(({ item_type }) => item_type === 'view')]
      showAhead(order)
      reorder(order)
    },
  }
}
