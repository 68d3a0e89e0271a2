/*
 * Draws one workspace in the switcher as a menu item that is also a link, with small buttons
 * nested inside it. Since a click on a nested button would bubble to the link and the menu, each
 * button decides how far its event travels: the pin button stops it completely, while the
 * new-window button only cancels the link. The row's own click handler relies on this, as it skips
 * events that are already cancelled. State changes go out through the callbacks in the props.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { AppWindow, Check, Pin } from 'lucide-react'
import type { MouseEvent } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { KbdGlyph } from '../../layout/keycaps/kbd-glyph.tsx'
import { UnreadDot } from './unread-dot.tsx'
import { WorkspaceAvatar } from '../../workspace/workspace-avatar.tsx'

interface WorkspaceRowProps {
  workspace: Workspace
  current: boolean
  unread: boolean
  inOtherWindow: boolean
  onTogglePin: () => void
  /** Undefined if the workspace can't be opened in a separate window. */
  onOpenWindow?: () => void
}

/**
 * Matches Shift alone. Shift with Ctrl, Cmd or Alt returns false, so those combinations keep their
 * usual meaning for a link.
 */
const isNewWindowClick = ({ shiftKey, metaKey, ctrlKey, altKey }: MouseEvent) =>
  shiftKey && !metaKey && !ctrlKey && !altKey

/** For buttons that are only visible while the row is hovered or highlighted with the keyboard. */
const onRow = cn(
  'opacity-0 transition-opacity motion-reduce:transition-none',
  'group-hover/row:opacity-100 group-data-highlighted/row:opacity-100',
)

export function WorkspaceRow({
  workspace,
  current,
  unread,
  inOtherWindow,
  onTogglePin,
  onOpenWindow,
}: WorkspaceRowProps) {
  const { slug, name, avatar_url, pinned_at } = workspace
  // The status mark and the pin button share one fixed square. On hover or highlight one fades out
  // as the other fades in, so the row's width doesn't change. A pinned, unread workspace shows its
  // pin in the brand colour in place of a dot.
  return (
    <DropdownMenuItem
      label={name}
      className="group/row"
      render={
        <AppLink
          href={paths.workspace(slug).issues()}
          newTabTitle={name}
          aria-current={current ? 'page' : undefined}
          onClick={(event) => {
            // A click on the new-window button arrives here already cancelled. Without the first
            // check, Shift-clicking that button would open the window twice.
            if (event.defaultPrevented || !onOpenWindow || !isNewWindowClick(event)) return
            // Cancels the browser's own handling of a Shift-click on a link before the callback
            // opens the window.
            event.preventDefault()
            onOpenWindow()
          }}
        />
      }
    >
      <WorkspaceAvatar name={name} avatarUrl={avatar_url} className="-mx-0.5" />
      <span className="min-w-0 flex-1 truncate">{name}</span>
      {current && <Check />}
      <span className="relative grid size-5 flex-none place-items-center">
        <span className="transition-opacity group-hover/row:opacity-0 group-data-highlighted/row:opacity-0 motion-reduce:transition-none">
          {pinned_at ? (
            <Pin size={14} className={cn('fill-current', unread ? 'text-brand' : 'text-muted-foreground')} />
          ) : (
            unread && <UnreadDot />
          )}
        </span>
        <PinButton pinned={Boolean(pinned_at)} unread={unread} onToggle={onTogglePin} />
      </span>
      {inOtherWindow && <OtherWindowMarker />}
      {onOpenWindow && <NewWindowButton onOpen={onOpenWindow} />}
    </DropdownMenuItem>
  )
}

interface PinButtonProps {
  pinned: boolean
  unread: boolean
  onToggle: () => void
}

/**
 * The icon shows the present state, filled when pinned, while the label names what a click will
 * do. The button also becomes visible on keyboard focus, not only with the row.
 */
function PinButton({ pinned, unread, onToggle }: PinButtonProps) {
  const { t } = useT('layout')
  const label = pinned ? t(($) => $.rail.unpin_workspace) : t(($) => $.rail.pin_workspace)
  return (
    <TooltipHint label={label}>
      <button
        type="button"
        aria-label={label}
        className={cn(
          'absolute inset-0 grid place-items-center rounded-xs focus-visible:opacity-100',
          unread ? 'text-brand' : 'text-muted-foreground',
          onRow,
        )}
        onClick={(event) => {
          // Keeps the menu open, because users often pin several workspaces at once.
          event.preventDefault()
          // Keeps the click from the row's link handler and the menu item around it.
          event.stopPropagation()
          onToggle()
        }}
        onKeyDown={(event) => {
          // Stops the menu item from treating these keys as its own activation, while the browser
          // still turns them into a click on the button. Other keys, such as the arrows, go on to
          // the menu.
          if (event.key === 'Enter' || event.key === ' ') event.stopPropagation()
        }}
        onKeyUp={(event) => {
          // A native button is activated by Space on release but by Enter on press, so only Space
          // needs stopping here too.
          if (event.key === ' ') event.stopPropagation()
        }}
      >
        <Pin size={14} className={cn(pinned && 'fill-current')} />
      </button>
    </TooltipHint>
  )
}

function NewWindowButton({ onOpen }: { onOpen: () => void }) {
  const { t } = useT('layout')
  const label = t(($) => $.rail.open_in_new_window)
  const hint = (
    <span className="inline-flex items-center gap-1">
      <Kbd compact>
        <KbdGlyph name="shift" />
      </Kbd>
      {t(($) => $.rail.open_in_new_window_click)}
    </span>
  )
  // The button is left out of the tab order. Its tooltip shows the Shift-click that does the same
  // on the row.
  return (
    <TooltipHint label={label} shortcut={hint} side="right">
      <button
        type="button"
        tabIndex={-1}
        aria-label={label}
        className={cn(
          '-my-1 grid size-6 flex-none place-items-center rounded-xs text-muted-foreground hover:text-foreground',
          onRow,
        )}
        onClick={(event) => {
          event.preventDefault() // the link; the menu still closes
          // The click still bubbles to the row, which sees that it is cancelled and doesn't open a
          // second window.
          onOpen()
        }}
      >
        <AppWindow size={14} />
      </button>
    </TooltipHint>
  )
}

function OtherWindowMarker() {
  const { t } = useT('layout')
  return (
    <TooltipHint label={t(($) => $.rail.open_in_other_window)} side="right">
      <span className="flex-none text-caption text-muted-foreground">{t(($) => $.rail.in_other_window)}</span>
    </TooltipHint>
  )
}
