import { leavesSubmenu } from '@quorvel/ui/lib/menu-search-keys.ts'
import { useRef, type KeyboardEvent, type ReactNode } from 'react'

interface ItemLabelProps {
  label: ReactNode
  value?: ReactNode
}

/** The label of a menu item, with the current value at its end. */
export function ItemLabel({ label, value }: ItemLabelProps) {
  if (!value) return label
  return (
    <>
      <span className="flex-1">{label}</span>
      <span className="max-w-28 truncate text-muted-foreground">{value}</span>
    </>
  )
}

/** Surrounds a search field and its list in a submenu. */
export function SubmenuPanel({ children }: { children: ReactNode }) {
  const panel = useRef<HTMLDivElement>(null)
  const onKeyDown = (event: KeyboardEvent) => {
    // The menu would take typing and arrow keys for its own navigation. Escape and Tab close it.
    if (event.key !== 'Escape' && event.key !== 'Tab' && !leavesSubmenu(event)) event.stopPropagation()
    // Keeps the submenu's size while the list is being filtered.
    const element = panel.current
    if (element && !element.style.minHeight) element.style.minHeight = `${element.offsetHeight}px`
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div ref={panel} className="-m-1 flex flex-col" onKeyDown={onKeyDown}>
      {children}
    </div>
  )
}
