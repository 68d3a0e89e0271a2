import { useCallback, useMemo, useRef } from 'react'
import type { ScopeSubmenu } from './context-menu-scopes.ts'

/**
 * Returns the `finalFocus` for a menu that includes the actions of the surrounding object. An action can move the
 * focus, for example into a reply, and closing the menu must not move it back. Each opening of the menu needs a new
 * `submenu` object.
 */
export function useScopeSubmenuFocus(submenu: ScopeSubmenu | null) {
  const chosenFrom = useRef<ScopeSubmenu>(undefined)
  const marked = useMemo(
    () =>
      submenu && {
        ...submenu,
        groups: submenu.groups.map((group) =>
          group.map((action) => ({
            ...action,
            onSelect() {
              chosenFrom.current = submenu
              action.onSelect()
            },
          })),
        ),
      },
    [submenu, chosenFrom],
  )
  // The menu library can ask several times while the menu closes, so the answer must not change with the first call.
  const finalFocus = useCallback(
    () => chosenFrom.current === undefined || chosenFrom.current !== submenu,
    [submenu, chosenFrom],
  )
  return { submenu: marked, finalFocus }
}
