/*
 * Renders the sortable list of spaces in the rail. The stored order is resolved to a complete one,
 * filtered by the feature flag for docs, and turned into links with their targets, icons, labels
 * and badges. Dropping an item writes a new order to the store, which re-renders the list. The
 * targets come from the app shell where it has one, and otherwise from the home paths in
 * `railItems`.
 */
import { DOCS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { movedTo } from '@quorvel/core/lib/item-order.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { WorkspacePaths } from '@quorvel/core/paths/workspace-paths.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useSortByDrag } from '@quorvel/ui/drag/use-sort-by-drag.ts'
import { UsersRound, type LucideIcon } from 'lucide-react'
import { useMemo } from 'react'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { routeIconForPath } from '../../layout/route-icons.ts'
import type { RailSpaceId } from '../../layout/space-for-path.ts'
import { resolveRailOrder, useRailOrderStore } from './rail-order.ts'
import { RailSpaceLink } from './rail-space-link.tsx'
import { SortableRailItem } from './sortable-rail-item.tsx'
import { useInboxReturnHref } from './use-inbox-return-href.ts'
import { useRailBadges } from './use-rail-badges.ts'

interface RailItem {
  home: (paths: WorkspacePaths) => string
  /** Defaults to the icon of the space's home page. */
  icon?: LucideIcon
}

/**
 * The record must have an entry for each `RailSpaceId`, or it doesn't compile. Team sets its own
 * icon, because it would otherwise get the icon of the agents page, which is its home.
 */
const railItems: Record<RailSpaceId, RailItem> = {
  work: { home: (paths) => paths.issues() },
  docs: { home: (paths) => paths.docs() },
  team: { home: (paths) => paths.agents(), icon: UsersRound },
  chat: { home: (paths) => paths.chat() },
  autopilots: { home: (paths) => paths.autopilots() },
}

/** The links to the workspace's spaces. Users can reorder them by dragging. */
export function RailSpaces() {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const shell = useAppShell()
  const hasDocs = useFeatureEnabled(DOCS_V1_FLAG, false)
  const { order: saved, setOrder } = useRailOrderStore()
  // The stored value can be null or outdated, so the code below uses only the resolved order.
  const order = useMemo(() => resolveRailOrder(saved), [saved])
  // The filter affects only what is shown. Sorting works on the full `order`, so docs keeps a
  // position while it is hidden and isn't lost when the user moves another space.
  const visible = useMemo(() => order.filter((space) => space !== 'docs' || hasDocs), [order, hasDocs])
  const badges = useRailBadges(useIsGuest(useWorkspaceId()))
  // If `movedTo` returns no new order, the current one is stored again.
  const sort = useSortByDrag('vertical', (id, over) => setOrder(movedTo(order, id, over) ?? order))

  const hrefOf = (space: RailSpaceId) => {
    const home = railItems[space].home(paths)
    return shell?.spaceHref(space, home) ?? home
  }
  // Hooks can't be called inside the `map` below, so the one link that needs this check is
  // prepared here. The address changes only if the work space currently leads to the inbox.
  const workHref = useInboxReturnHref(hrefOf('work'), useWorkspaceId())
  // The full names for tooltips and tabs. The short names below the icons come from `$.rail`
  // instead.
  const fullLabels: Record<RailSpaceId, string> = {
    work: t(($) => $.spaces.work),
    docs: t(($) => $.nav.docs),
    team: t(($) => $.spaces.team),
    chat: t(($) => $.nav.chat),
    autopilots: t(($) => $.nav.autopilots),
  }
  return (
    <ul className="flex flex-col gap-0.5" {...sort}>
      {visible.map((space) => (
        <SortableRailItem key={space} id={space}>
          <RailSpaceLink
            space={space}
            href={space === 'work' ? workHref : hrefOf(space)}
            icon={railItems[space].icon ?? routeIconForPath(railItems[space].home(paths))}
            label={t(($) => $.rail[space])}
            fullLabel={fullLabels[space]}
            active={shell?.space === space}
            badge={badges[space]}
          />
        </SortableRailItem>
      ))}
    </ul>
  )
}
