import type { ContextMenuRequest } from '@quorvel/core/desktop/bridge.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord, formatShortcut } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  dropdownPrimitives,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { contextMenuOriginRef } from '@quorvel/ui/lib/context-menu-origin.ts'
import { returnFocusTo } from '@quorvel/ui/lib/return-focus.ts'
import { toastCopied } from '@quorvel/views/platform/toast-copied.ts'
import { usePointAnchor } from '@quorvel/views/popups/point-menu.ts'
import type { ScopeSubmenu } from '@quorvel/views/context-menu/context-menu-scopes.ts'
import { ContextMenuScopeSubmenu } from '@quorvel/views/context-menu/menu-action-groups.tsx'
import { Fragment, useEffect, useMemo, useRef, useState } from 'react'
import { contextMenuActions } from '../../shared/context-menu.ts'
import { keepSelection, restoreSelection, type KeptSelection } from './kept-selection.ts'
import { useKeyboardContextMenu } from './keyboard-context-menu.ts'
import { menuEntries, type PendingContextMenuPick } from './menu-entries.ts'
import { addsSomething, readPageItems, type ContextMenuPageItems } from './page-items.ts'
import { freshRightClick, useRightClickRecorder } from './right-clicks.ts'

/** The right-click for which the menu is open. */
interface ContextMenuSnapshot {
  request: ContextMenuRequest
  point: { x: number; y: number }
  kept: KeptSelection
  /** The element that was clicked. The menu counts as part of it. */
  origin: Element | null
  page: ContextMenuPageItems | undefined
}

function takeSnapshot(request: ContextMenuRequest): ContextMenuSnapshot | undefined {
  const click = freshRightClick()
  const kept = keepSelection()
  const page = readPageItems(click?.target ?? null, request, click?.selectedText ?? kept.ranges.join(''))
  const offersSomething = request.suggestions.length > 0 || contextMenuActions(request).length > 0
  if (!offersSomething && !addsSomething(page)) return undefined
  return { request, point: click ?? request, kept, origin: click ? click.target : kept.focus, page }
}

/** The context menu for right-clicks that no component has handled itself. */
export function NativeContextMenu() {
  // Must be registered first: it suppresses Chromium's duplicate event before the recorder sees it.
  useKeyboardContextMenu()
  useRightClickRecorder()
  const [snapshot, setSnapshot] = useState<ContextMenuSnapshot>()
  const [isOpen, setOpen] = useState(false)
  const pending = useRef<PendingContextMenuPick>(null)

  useEffect(
    () =>
      window.desktopAPI?.onContextMenu((request) => {
        const next = takeSnapshot(request)
        if (!next) return
        pending.current = null
        setSnapshot(next)
        setOpen(true)
      }),
    [],
  )
  if (!snapshot) return null

  const { kept } = snapshot
  const run = () => {
    const pick = pending.current
    pending.current = null
    if (!pick) return
    // The menu itself restores focus only after this callback.
    if (pick.kind === 'command') kept.focus?.focus({ preventScroll: true })
    restoreSelection(kept)
    if (pick.kind === 'command') window.desktopAPI?.runContextMenuCommand(pick.command)
    else pick.run()
  }
  return (
    <DropdownMenu
      open={isOpen}
      // Not modal, so that another right-click reaches the page and moves the menu.
      modal={false}
      onOpenChange={setOpen}
      // The command runs after the menu has closed. Cut, copy and paste need the page's focus and selection, which an
      // open menu holds.
      onOpenChangeComplete={(open) => !open && run()}
    >
      <MenuOfClick
        snapshot={snapshot}
        onPick={(pick) => {
          pending.current = pick
        }}
        // Page actions may move the focus themselves, for example into a reply.
        finalFocus={() => pending.current?.kind !== 'local' && returnFocusTo(kept.focus)}
      />
    </DropdownMenu>
  )
}

interface MenuOfClickProps {
  snapshot: ContextMenuSnapshot
  onPick: (pick: PendingContextMenuPick) => void
  finalFocus: () => HTMLElement | false
}

function MenuOfClick({ snapshot: { request, point, origin, page }, onPick, finalFocus }: MenuOfClickProps) {
  const { t } = useT('layout')
  const anchor = usePointAnchor(point)
  const joinOrigin = useMemo(() => contextMenuOriginRef(origin), [origin])

  const copy = (text: string) =>
    void toastCopied(
      copyText(text),
      t(($) => $.context_menu.copied),
      t(($) => $.context_menu.copy_failed),
    )
  const groups = menuEntries(request, page, t, copy)
  const linkUrl = page?.linkUrl
  return (
    <DropdownMenuContent
      ref={joinOrigin}
      anchor={anchor}
      side="bottom"
      alignOffset={0}
      className="max-w-80 min-w-52"
      finalFocus={finalFocus}
    >
      {linkUrl && (
        <div title={linkUrl} className="truncate px-2 py-1 text-caption text-muted-foreground">
          {linkUrl}
        </div>
      )}
      {groups.map((entries, at) => (
        <Fragment key={entries[0]?.key}>
          {(at > 0 || linkUrl) && <DropdownMenuSeparator />}
          {entries.map(({ key, icon: Icon, label, shortcut, isSuggestion, danger, pick }) => (
            <DropdownMenuItem key={key} variant={danger ? 'destructive' : 'default'} onClick={() => onPick(pick)}>
              {Icon && <Icon />}
              <span className={isSuggestion ? 'truncate font-medium' : 'truncate'}>{label}</span>
              {shortcut && (
                <DropdownMenuShortcut>
                  {formatShortcut(createShortcutChord(shortcut, { primary: true }))}
                </DropdownMenuShortcut>
              )}
            </DropdownMenuItem>
          ))}
        </Fragment>
      ))}
      <ContextMenuScopeSubmenu
        submenu={page ? runAfterClosing(page.scope.submenu, onPick) : null}
        primitives={dropdownPrimitives}
        separated={groups.length > 0 || Boolean(linkUrl)}
      />
    </DropdownMenuContent>
  )
}

/** Delays the submenu's actions until the menu has closed, like all others. */
const runAfterClosing = (submenu: ScopeSubmenu | null, onPick: MenuOfClickProps['onPick']): ScopeSubmenu | null =>
  submenu && {
    ...submenu,
    groups: submenu.groups.map((group) =>
      group.map((action) => ({ ...action, onSelect: () => onPick({ kind: 'local', run: action.onSelect }) })),
    ),
  }
