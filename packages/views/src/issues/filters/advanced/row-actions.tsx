/*
 * Puts the entries it gets as children into a menu behind an icon button. Condition rows and group
 * cards pass their own items, so the actions and their disabled state stay with them. The icon has
 * no text, hence the `aria-label`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Ellipsis } from 'lucide-react'
import type { ReactNode } from 'react'

/** The menu at the end of a rule or a group of rules. */
export function RowActions({ children }: { children: ReactNode }) {
  const { t } = useT('issues')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={<Button variant="ghost" size="icon-sm" aria-label={t(($) => $.filters.advanced_actions)} />}
      >
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">{children}</DropdownMenuContent>
    </DropdownMenu>
  )
}
