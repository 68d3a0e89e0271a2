import type { MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Fragment } from 'react'
import type { MenuAction, ScopeSubmenu } from './context-menu-scopes.ts'

interface MenuActionGroupsProps {
  groups: MenuAction[][]
  /** The menu components to render the actions with. */
  primitives: MenuPrimitives
}

export function MenuActionGroups({ groups, primitives: { Item, Separator } }: MenuActionGroupsProps) {
  const filled = groups.filter((group) => group.length > 0)
  return filled.map((group, at) => (
    <Fragment key={group[0]?.key}>
      {at > 0 && <Separator />}
      {group.map(({ key, icon: Icon, label, danger, onSelect }) => (
        <Item key={key} variant={danger ? 'destructive' : 'default'} onClick={onSelect}>
          {Icon && <Icon />}
          {label}
        </Item>
      ))}
    </Fragment>
  ))
}

interface ContextMenuScopeSubmenuProps {
  submenu: ScopeSubmenu | null
  primitives: MenuPrimitives
  /** Whether to render a separator above the item, because other items precede it. */
  separated?: boolean
}

/** The last menu item, with the actions of the object under the pointer. */
export function ContextMenuScopeSubmenu({ submenu, primitives, separated = true }: ContextMenuScopeSubmenuProps) {
  if (!submenu) return null
  const { Separator, Sub, SubTrigger, SubContent } = primitives
  const { icon: Icon, label, groups } = submenu
  return (
    <>
      {separated && <Separator />}
      <Sub>
        <SubTrigger>
          {Icon && <Icon />}
          {label}
        </SubTrigger>
        <SubContent className="w-auto min-w-44">
          <MenuActionGroups {...{ groups, primitives }} />
        </SubContent>
      </Sub>
    </>
  )
}
