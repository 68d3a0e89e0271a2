import type { ContextMenuRequest } from '@quorvel/core/desktop/bridge.ts'
import {
  findContextMenuScope,
  type FoundScopes,
  type MenuAction,
} from '@quorvel/views/context-menu/context-menu-scopes.ts'
import { tableToMarkdown } from './table-to-markdown.ts'

/** What the page adds to the context menu. The main process knows the click, but not what the page shows there. */
export interface ContextMenuPageItems {
  linkUrl: string | undefined
  scope: FoundScopes
  selection: MenuAction[]
  code: string | undefined
  table: string | undefined
}

/** Returns undefined for text fields, where only text commands are offered. */
export function readPageItems(
  target: Element | null,
  { isEditable, hasLink, canCopy }: Pick<ContextMenuRequest, 'isEditable' | 'hasLink' | 'canCopy'>,
  selectedText: string,
): ContextMenuPageItems | undefined {
  if (isEditable) return undefined
  const scope = findContextMenuScope(target)
  const text = selectedText.trim()
  const block = target?.closest('pre')
  const table = target?.closest('table')
  return {
    linkUrl: hasLink ? target?.closest<HTMLAnchorElement>('a[href]')?.href : undefined,
    scope,
    selection: canCopy && text ? scope.selectionActions(text) : [],
    code: (block?.querySelector('code') ?? block)?.textContent || undefined,
    table: (table && tableToMarkdown(table)) || undefined,
  }
}

/**
 * Whether the page's items justify a menu. The submenu alone does not, because objects such as issues have their
 * own context menu.
 */
export const addsSomething = (page: ContextMenuPageItems | undefined): boolean =>
  page !== undefined &&
  (page.scope.contentActions.length > 0 || page.selection.length > 0 || Boolean(page.code ?? page.table))
