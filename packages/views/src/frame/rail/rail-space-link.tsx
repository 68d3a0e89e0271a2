/*
 * Renders one space in the rail as a link with an icon, a short name and a badge. The link also
 * carries the handlers for the panel preview and for the context menu. The menu is a sibling of
 * the link and exists only while `useRowMenu` holds a point.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import type { LucideIcon } from 'lucide-react'
import { memo } from 'react'
import { useRowMenu } from '../../popups/point-menu.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import type { RailSpaceId } from '../../layout/space-for-path.ts'
import { RailBadgeMark, type RailBadge } from './rail-badge-mark.tsx'
import { RailSpaceMenu } from './rail-space-menu.tsx'
import { RAIL_HOVER_CLASS } from './rail-styles.ts'
import { usePeekHandlers } from './use-peek-handlers.ts'

interface RailSpaceLinkProps {
  space: RailSpaceId
  href: string
  icon: LucideIcon
  /** A short name that fits below the icon. */
  label: string
  /**
   * Shown in the tooltip, and used as the title of a new tab and of the menu. If it equals
   * `label`, the tooltip only has to help when the text below the icon is cut off.
   */
  fullLabel: string
  active: boolean
  /**
   * `memo` compares this object by identity, so the parent must pass the same object while the
   * badge is unchanged. An object created inline would re-render the link each time.
   */
  badge: RailBadge | undefined
}

/** Memoised, because the rail re-renders on each navigation to update its badges. */
export const RailSpaceLink = memo(function RailSpaceLink({
  space,
  href,
  icon: Icon,
  label,
  fullLabel,
  active,
  badge,
}: RailSpaceLinkProps) {
  const peek = usePeekHandlers(space, true)
  const menu = useRowMenu()
  // Can be missing. The context menu handler is then not set, and a right click keeps its default
  // behaviour.
  const { openInNewTab } = useNavigationActions()
  // Browsers make links draggable by default. `draggable={false}` turns that off, so that it
  // doesn't compete with dragging the surrounding list item to sort the spaces.
  const link = (
    <AppLink
      href={href}
      newTabTitle={fullLabel}
      data-space={space}
      draggable={false}
      aria-current={active ? 'page' : undefined}
      onContextMenu={openInNewTab && menu.openAtPointer}
      {...peek}
      className={cn(
        'group/space relative flex size-12 flex-col items-center justify-center gap-[3px] rounded-rail-item',
        RAIL_HOVER_CLASS,
      )}
    >
      <Icon size={20} />
      <span className="max-w-full truncate text-micro">{label}</span>
      <RailBadgeMark badge={badge} />
    </AppLink>
  )
  // Mounting the menu only when it has a point also means that its store subscription and queries
  // don't run for each link in the rail.
  return (
    <>
      {label === fullLabel ? (
        <TruncatedTooltip content={fullLabel} side="right">
          {link}
        </TruncatedTooltip>
      ) : (
        <TooltipHint label={fullLabel} side="right">
          {link}
        </TooltipHint>
      )}
      {menu.menu.point && <RailSpaceMenu space={space} href={href} title={fullLabel} state={menu} />}
    </>
  )
})
