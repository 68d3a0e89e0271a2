/*
 * Draws a list of actions as a dropdown menu behind an icon button with three dots. The caller
 * supplies the finished labels and the handlers; only the button's own label is translated here.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  type DropdownMenuItemProps,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Ellipsis, type LucideIcon } from 'lucide-react'

interface MoreActionsMenuProps {
  items: readonly {
    icon: LucideIcon
    /**
     * Also the React key of the item, so it must be unique within the menu.
     */
    label: string
    variant?: DropdownMenuItemProps['variant']
    onSelect: () => void
  }[]
}

/** The menu in the header of an object's page. */
export function MoreActionsMenu({ items }: MoreActionsMenuProps) {
  const { t } = useT('common')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<IconButton label={t(($) => $.more_actions)} tooltipSide="bottom" />}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {items.map(({ icon: Icon, label, variant, onSelect }) => (
          <DropdownMenuItem key={label} variant={variant} onClick={onSelect}>
            <Icon />
            {label}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
