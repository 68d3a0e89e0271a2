import type { ContextMenuAction, ContextMenuCommand, ContextMenuRequest } from '@quorvel/core/desktop/bridge.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import type { MenuAction } from '@quorvel/views/context-menu/context-menu-scopes.ts'
import { Code, Globe, Image, Link, Table } from 'lucide-react'
import { contextMenuActions } from '../../shared/context-menu.ts'
import type { ContextMenuPageItems } from './page-items.ts'

/** A picked menu item: a command that the main process runs, or a function of the page. */
export type PendingContextMenuPick =
  | { kind: 'command'; command: ContextMenuCommand }
  | { kind: 'local'; run: () => void }

export interface MenuEntry extends Pick<MenuAction, 'key' | 'icon' | 'label' | 'danger'> {
  /** The key of the item's shortcut, pressed with Ctrl or Command. */
  shortcut?: string
  isSuggestion?: boolean
  pick: PendingContextMenuPick
}

const actionVisuals = {
  addToDictionary: {},
  cut: { shortcut: 'X' },
  copy: { shortcut: 'C' },
  paste: { shortcut: 'V' },
  selectAll: { shortcut: 'A' },
  openLink: { icon: Globe },
  copyLink: { icon: Link },
  copyImage: { icon: Image },
} satisfies Record<ContextMenuAction, Pick<MenuEntry, 'shortcut' | 'icon'>>

const ofPage = ({ onSelect, ...action }: MenuAction): MenuEntry => ({
  ...action,
  pick: { kind: 'local', run: onSelect },
})

/** Returns the menu items in groups, without empty groups. */
export function menuEntries(
  request: ContextMenuRequest,
  page: ContextMenuPageItems | undefined,
  t: Lookup,
  copy: (text: string) => void,
): MenuEntry[][] {
  const { id } = request
  const contentActions = page?.scope.contentActions ?? []
  const labels: Record<ContextMenuAction, string> = {
    addToDictionary: t(($) => $.context_menu.add_to_dictionary),
    cut: t(($) => $.context_menu.cut),
    copy: t(($) => $.context_menu.copy),
    paste: t(($) => $.context_menu.paste),
    selectAll: t(($) => $.context_menu.select_all),
    openLink: t(($) => $.context_menu.open_link),
    copyLink: t(($) => $.context_menu.copy_link_address),
    copyImage: t(($) => $.context_menu.copy_image),
  }
  const offered = new Set(contextMenuActions(request))
  // Attachments have their own actions to open the file and copy its link. The URL under the pointer is only a
  // temporary one.
  if (contentActions.length > 0) for (const type of ['openLink', 'copyLink'] as const) offered.delete(type)
  const plain = (...types: ContextMenuAction[]): MenuEntry[] =>
    types
      .filter((type) => offered.has(type))
      .map((type) => ({
        key: type,
        label: labels[type],
        ...actionVisuals[type],
        pick: { kind: 'command', command: { id, type } },
      }))
  const copying = (key: string, icon: MenuAction['icon'], label: string, text: string | undefined): MenuEntry[] =>
    text ? [{ key, icon, label, pick: { kind: 'local', run: () => copy(text) } }] : []

  const suggestions = request.suggestions.map<MenuEntry>((label, index) => ({
    key: `suggestion-${index}`,
    label,
    isSuggestion: true,
    pick: { kind: 'command', command: { id, type: 'replaceMisspelling', index } },
  }))
  return [
    [...suggestions, ...plain('addToDictionary')],
    contentActions.map(ofPage),
    [...plain('cut', 'copy', 'paste'), ...(page?.selection ?? []).map(ofPage)],
    plain('selectAll'),
    plain('openLink', 'copyLink'),
    plain('copyImage'),
    [
      ...copying(
        'copy-code',
        Code,
        t(($) => $.context_menu.copy_code),
        page?.code,
      ),
      ...copying(
        'copy-table',
        Table,
        t(($) => $.context_menu.copy_table),
        page?.table,
      ),
    ],
  ].filter((group) => group.length > 0)
}
