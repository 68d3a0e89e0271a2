import { useCallback, useMemo, useRef } from 'react'
import type { ScopeSubmenu } from './context-menu-scopes.ts'

/**
 * For a menu that ends with the actions of the object around it. Such an action may put the focus somewhere, as into a reply: the menu's
 * `finalFocus` then leaves it there.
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
