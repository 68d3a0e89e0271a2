import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import {
  DropdownMenuItem,
  DropdownMenuRadioOptions,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { EyeOff, Star, Users } from 'lucide-react'

interface ScopeSubProps<Value extends string> {
  label: string
  value: Value
  options: readonly { value: Value; label: string }[]
  onChange: (value: Value) => void
  /** Highlights the item, because a scope that narrows the page is selected. */
  active?: boolean
  /** Shows the selected scope, but doesn't let the person change it. */
  disabled?: boolean
}

/** Submenu that selects whose issues the page lists. */
export const ScopeSub = <Value extends string>({
  label,
  value,
  options,
  onChange,
  active = false,
  disabled = false,
}: ScopeSubProps<Value>) => (
  <DropdownMenuSub>
    <DropdownMenuSubTrigger disabled={disabled}>
      <Users />
      <span className="flex-1">{label}</span>
      <span className={cn('truncate text-muted-foreground [&+svg]:ml-0', active && 'font-medium text-foreground')}>
        {options.find((option) => option.value === value)?.label ?? value}
      </span>
    </DropdownMenuSubTrigger>
    <DropdownMenuSubContent className="w-auto min-w-40">
      <DropdownMenuRadioOptions value={value} options={options} onChange={onChange} />
    </DropdownMenuSubContent>
  </DropdownMenuSub>
)

interface StarItemProps {
  starred: boolean
  onToggle: () => void
}

/** Menu item that adds a view to the sidebar or removes it. Guests have no views in their sidebar. */
export function StarItem({ starred, onToggle }: StarItemProps) {
  const { t } = useT('issues')
  const isGuest = useIsGuest(useWorkspaceId())
  if (isGuest) return null
  return (
    <DropdownMenuItem onClick={onToggle}>
      {starred ? <EyeOff /> : <Star />}
      {starred ? t(($) => $.views.remove_from_sidebar) : t(($) => $.views.add_to_sidebar)}
    </DropdownMenuItem>
  )
}
