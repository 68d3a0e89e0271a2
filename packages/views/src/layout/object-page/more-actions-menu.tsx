import { useT } from '@quorvel/core/lib/use-t.ts'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Ellipsis } from 'lucide-react'
import type { ReactNode } from 'react'

/** The menu in the header of an object's page. Pass the menu items as children. */
export function MoreActionsMenu({ children }: { children: ReactNode }) {
  const { t } = useT('common')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<IconButton label={t(($) => $.more_actions)} tooltipSide="bottom" />}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="min-w-44">
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
