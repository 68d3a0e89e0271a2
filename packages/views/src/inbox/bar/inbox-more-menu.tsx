/*
 * Provides the overflow menus of the inbox bar: one for an open notification and one for a
 * notification that has left. Both use the same frame, and both ask `useUnsubscribeOffer` whether
 * to offer unsubscribing and whether sub-issues need a choice of their own. The menu for an open
 * notification hands each choice to its owner through callbacks. The other one sends the
 * subscription requests itself and reports the outcome in toasts.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useToggleIssueSubscriber, useUnsubscribeFromIssueSubtree } from '@quorvel/core/issues/mutations/subscribers.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { BellOff, Check, CircleDot, Ellipsis, ListTree } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { useInboxShortcut } from '../actions/inbox-shortcuts.ts'
import type { UnsubscribeScope } from '../actions/use-unsubscribe-archive.ts'
import { useUnsubscribeOffer } from '../actions/use-unsubscribe-offer.ts'

/**
 * Pass `open` and `onOpenChange` together to control the menu from outside. Without them, the menu
 * keeps its own open state.
 */
interface MoreMenuFrameProps {
  open?: boolean
  onOpenChange?: (open: boolean) => void
  children: ReactNode
}

function MoreMenuFrame({ children, ...menu }: MoreMenuFrameProps) {
  const { t } = useT('inbox')
  // Used twice, as the tooltip and as the accessible name, because the trigger shows only an icon.
  const label = t(($) => $.detail.more_actions)
  return (
    <DropdownMenu {...menu}>
      <TooltipHint label={label} side="top">
        <DropdownMenuTrigger render={<Button variant="ghost" size="icon-sm" aria-label={label} />}>
          <Ellipsis />
        </DropdownMenuTrigger>
      </TooltipHint>
      <DropdownMenuContent side="top" align="end" className="max-w-80 min-w-56">
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/**
 * Only shows the keys. `InboxMoreMenu` registers the shortcut for unsubscribing, but not the one
 * for `markInboxUnread`, which its owner has to handle.
 */
const ItemKeys = ({ action }: { action: 'markInboxUnread' | 'unsubscribeArchiveInboxItem' }) => (
  <ActionShortcutKeycaps action={action} className="ml-auto pl-4" />
)

interface InboxMoreMenuProps {
  issueId: string
  /** The recipient of the notification. */
  userId: string
  /**
   * Selects the icon and text of the first item. `onToggleRead` is called in both states, so the
   * owner decides the direction.
   */
  read: boolean
  onToggleRead: () => void
  onUnsubscribe: (scope: UnsubscribeScope) => void
}

/** The less frequent actions of an open notification. */
export function InboxMoreMenu({ issueId, userId, read, onToggleRead, onUnsubscribe }: InboxMoreMenuProps) {
  const { t } = useT('inbox')
  // Held here rather than in the menu, so that the shortcut can open it as well.
  const [open, setOpen] = useState(false)
  const { offered, asksScope, childCountKnown, childCount } = useUnsubscribeOffer(issueId, userId)
  // The shortcut does nothing unless unsubscribing is offered. With no sub-issues it unsubscribes
  // at once; with three it opens the menu, so that the user chooses the scope. It also opens the
  // menu while the number is still loading, so that sub-issues aren't passed over silently.
  useInboxShortcut(
    'unsubscribeArchiveInboxItem',
    offered ? () => (asksScope ? setOpen(true) : onUnsubscribe('issue')) : null,
  )
  // At most one of the two unsubscribe sections is shown. The one with a scope choice has no
  // keycaps, because the shortcut then only opens the menu. Its count appears once it is known:
  // three sub-issues give `count: 3`, and until then a text without a number is used.
  return (
    <MoreMenuFrame open={open} onOpenChange={setOpen}>
      <DropdownMenuItem onClick={onToggleRead}>
        {read ? <CircleDot /> : <Check />}
        {read ? t(($) => $.context_menu.mark_unread) : t(($) => $.context_menu.mark_read)}
        <ItemKeys action="markInboxUnread" />
      </DropdownMenuItem>
      {offered && !asksScope && (
        <DropdownMenuItem onClick={() => onUnsubscribe('issue')}>
          <BellOff />
          {t(($) => $.context_menu.unsubscribe_archive)}
          <ItemKeys action="unsubscribeArchiveInboxItem" />
        </DropdownMenuItem>
      )}
      {offered && asksScope && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuGroup>
            <DropdownMenuLabel>{t(($) => $.unsubscribe.title)}</DropdownMenuLabel>
            <DropdownMenuItem onClick={() => onUnsubscribe('issue')}>
              <BellOff />
              {t(($) => $.unsubscribe.this_issue)}
            </DropdownMenuItem>
            <DropdownMenuItem onClick={() => onUnsubscribe('subtree')}>
              <ListTree />
              {childCountKnown
                ? t(($) => $.unsubscribe.subtree, { count: childCount })
                : t(($) => $.unsubscribe.subtree_unknown)}
            </DropdownMenuItem>
          </DropdownMenuGroup>
        </>
      )}
    </MoreMenuFrame>
  )
}

/** The menu for a notification that has left the inbox. It only offers to unsubscribe from the issue. */
export function InboxSettledMoreMenu({ issueId }: { issueId: string }) {
  const userId = useAuthStore(({ user }) => user?.id)
  // The inner component is mounted only once there is a user, so its hooks can rely on a real id.
  return userId ? <StopFollowingMenu issueId={issueId} userId={userId} /> : null
}

function StopFollowingMenu({ issueId, userId }: { issueId: string; userId: string }) {
  const { t } = useT('inbox')
  const { t: ofIssues } = useT('issues')
  const { offered, asksScope } = useUnsubscribeOffer(issueId, userId)
  const { mutateAsync: toggle, isPending: isLeavingIssue } = useToggleIssueSubscriber(issueId)
  const { mutateAsync: leaveSubtree, isPending: isLeavingSubtree } = useUnsubscribeFromIssueSubtree(issueId)
  // `offered` can turn false while a request is still running, as soon as the subscriber data
  // changes. The pending flags keep the menu in place until then. This return must stay below the
  // hooks, which have to run on each render.
  if (!offered && !isLeavingIssue && !isLeavingSubtree) return null
  const viewer = { userId, userType: 'member' as const }

  // Uses `mutateAsync`, because the menu unmounts when the subscription ends, and callbacks of `mutate` would then not be called.
  const unsubscribe = async () => {
    try {
      // The menu is offered to subscribers, so `subscribed: true` describes the state before the
      // toggle, and success means that the user has unsubscribed.
      await toggle({ ...viewer, subscribed: true })
      toast.success(
        t(($) => $.kept.unsubscribed),
        { description: t(($) => $.toasts.unsubscribed_hint) },
      )
    } catch {
      // Catching the error here matters because the click handler discards the promise, so a
      // rejection would go unhandled.
      toast.error(ofIssues(($) => $.detail.subscription_update_failed))
    }
  }
  // Uses a mutation of its own with a separate pending flag, so a running request disables only
  // its own item.
  const unsubscribeSubtree = async () => {
    try {
      await leaveSubtree(viewer)
      toast.success(ofIssues(($) => $.detail.unsubscribe_subtree_succeeded))
    } catch {
      toast.error(ofIssues(($) => $.detail.unsubscribe_subtree_failed))
    }
  }
  return (
    <MoreMenuFrame>
      <DropdownMenuItem disabled={isLeavingIssue} onClick={() => void unsubscribe()}>
        <BellOff />
        {ofIssues(($) => $.detail.unsubscribe_this)}
      </DropdownMenuItem>
      {asksScope && (
        <DropdownMenuItem disabled={isLeavingSubtree} onClick={() => void unsubscribeSubtree()}>
          <ListTree />
          {ofIssues(($) => $.detail.unsubscribe_subtree)}
        </DropdownMenuItem>
      )}
    </MoreMenuFrame>
  )
}
