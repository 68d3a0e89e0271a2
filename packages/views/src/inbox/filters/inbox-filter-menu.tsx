import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ListFilter } from 'lucide-react'
import { useState, type ComponentProps, type RefObject } from 'react'
import { AnchoredMenu } from '../menus/anchored-menu.tsx'
import type { InboxFilterMenuBodyProps } from './inbox-filter-menu-body.tsx'

const InboxFilterMenuBody = lazyComponent<InboxFilterMenuBodyProps>(
  () => import('./inbox-filter-menu-body.tsx'),
  () => <div className="h-64" />,
)

/** The filter menu with its own button. */
export function InboxFilterMenu(props: InboxFilterMenuBodyProps) {
  const { t } = useT('inbox')
  const [open, setOpen] = useState(false)
  const label = t(($) => $.filters.tooltip)
  return (
    <DropdownMenu open={open} onOpenChange={setOpen}>
      <TooltipHint label={label} side="bottom">
        <DropdownMenuTrigger render={<Button variant="ghost" size="icon-sm" aria-label={label} />}>
          <ListFilter />
        </DropdownMenuTrigger>
      </TooltipHint>
      <FilterMenuContent align="end" {...props} />
    </DropdownMenu>
  )
}

interface AnchoredInboxFilterMenuProps extends InboxFilterMenuBodyProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The element next to which the menu opens. */
  anchor: RefObject<HTMLElement | null>
}

/** The filter menu without a button. It opens next to the button of another menu. */
export const AnchoredInboxFilterMenu = ({ open, onOpenChange, anchor, ...props }: AnchoredInboxFilterMenuProps) => (
  <AnchoredMenu open={open} onOpenChange={onOpenChange}>
    <FilterMenuContent anchor={anchor} side="right" align="start" finalFocus={anchor} {...props} />
  </AnchoredMenu>
)

type Placement = Pick<ComponentProps<typeof DropdownMenuContent>, 'anchor' | 'side' | 'align' | 'finalFocus'>

const FilterMenuContent = ({ anchor, side, align, finalFocus, ...body }: Placement & InboxFilterMenuBodyProps) => (
  <DropdownMenuContent {...{ anchor, side, align, finalFocus }} className="w-64">
    <InboxFilterMenuBody {...body} />
  </DropdownMenuContent>
)
