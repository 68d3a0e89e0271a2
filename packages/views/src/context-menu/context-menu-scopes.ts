import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { LucideIcon } from 'lucide-react'
import { useCallback } from 'react'

/** One entry of a menu. */
export interface MenuAction {
  /** Unique within its menu. */
  key: string
  icon?: LucideIcon
  label: string
  danger?: boolean
  onSelect: () => void
}

/** What an object on the page offers to every menu that is opened inside it. */
export interface ContextMenuScope {
  /** Names the submenu that holds `groups`. */
  label?: string
  icon?: LucideIcon
  /** What can be done with the object itself. */
  groups?: MenuAction[][]
  /** What can be done with the content under the pointer, such as an attachment. */
  contentActions?: MenuAction[]
  selectionActions?: (text: string) => MenuAction[]
}

export interface ScopeSubmenu extends Pick<ContextMenuScope, 'icon'> {
  label: string
  groups: MenuAction[][]
}

export interface FoundScopes {
  submenu: ScopeSubmenu | null
  contentActions: MenuAction[]
  selectionActions: (text: string) => MenuAction[]
}

type ReadScope = () => ContextMenuScope | undefined

const SCOPE = 'data-context-menu-scope'
const readers = new WeakMap<Element, ReadScope>()

/**
 * Attach the answer to an object's element. `read` runs only when a menu opens inside it, and sees what the object shows then.
 * `content` marks content with a menu of its own, to which the menus of rows leave the click.
 */
export function useContextMenuScope(read: ReadScope, { content = false }: { content?: boolean } = {}) {
  const latest = useLatest(read)
  return useCallback(
    (element: Element | null) => {
      if (!element) return undefined
      readers.set(element, () => latest.current())
      element.setAttribute(SCOPE, '')
      element.toggleAttribute('data-context-menu-content', content)
      return () => {
        readers.delete(element)
        element.removeAttribute(SCOPE)
        element.removeAttribute('data-context-menu-content')
      }
    },
    [content, latest],
  )
}

/** What the objects around an element offer. The innermost one has the word, but text may be of use to each of them. */
export function findContextMenuScope(from: Element | null | undefined): FoundScopes {
  const scopes: ContextMenuScope[] = []
  let element = from?.closest(`[${SCOPE}]`)
  while (element) {
    const scope = readers.get(element)?.()
    if (scope) scopes.push(scope)
    element = element.parentElement?.closest(`[${SCOPE}]`)
  }

  const submenus = scopes.flatMap(({ label, icon, groups = [] }) => {
    const filled = groups.filter((group) => group.length > 0)
    return label && filled.length > 0 ? [{ label, groups: filled, ...(icon && { icon }) }] : []
  })
  return {
    submenu: submenus[0] ?? null,
    contentActions: scopes.find(({ contentActions = [] }) => contentActions.length > 0)?.contentActions ?? [],
    selectionActions: (text) => scopes.toReversed().flatMap((scope) => scope.selectionActions?.(text) ?? []),
  }
}
