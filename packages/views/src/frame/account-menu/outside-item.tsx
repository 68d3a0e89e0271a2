/*
 * Renders one menu row with the caller's icon and label and a trailing arrow, and hands the
 * address to openExternal on a click; it keeps no state.
 */
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { ArrowUpRight, type LucideIcon } from 'lucide-react'
import { openExternal } from '../../platform/open-external.ts'

interface OutsideItemProps {
  icon: LucideIcon
  label: string
  address: string
}

/** A menu item that opens an external web page. */
export const OutsideItem = ({ icon: Icon, label, address }: OutsideItemProps) => (
  <DropdownMenuItem onClick={() => openExternal(address)}>
    <Icon />
    <span className="flex-1">{label}</span>
    <ArrowUpRight size={14} />
  </DropdownMenuItem>
)
