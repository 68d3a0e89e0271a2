import { useCallback, useMemo, useRef } from 'react'
import type { ScopeSubmenu } from './context-menu-scopes.ts'

/**
 * For menus that include the actions of the surrounding object. An action can move the focus, for example into a reply. Pass the result as
 * the menu's `finalFocus`, so that closing the menu doesn't move it back.
 */
export function useScopeSubmenuFocus(submenu: ScopeSubmenu | null) {
  const wasChosen = useRef(false)
  const marked = useMemo(
    () =>
      submenu && {
        ...submenu,
        groups: submenu.groups.map((group) =>
          group.map((action) => ({
            ...action,
            onSelect() {
              wasChosen.current = true
              action.onSelect()
            },
          })),
        ),
      },
    [submenu],
  )
  const finalFocus = useCallback(() => {
    const isLeft = wasChosen.current
    wasChosen.current = false
    return !isLeft
  }, [])
  return { submenu: marked, finalFocus }
}
