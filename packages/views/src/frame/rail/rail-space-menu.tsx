/*
 * Builds the context menu of a rail space: open in a new tab, copy the link, mark everything as
 * read, and reset the order. The open state and the anchor belong to the caller's `useRowMenu` and
 * come in through `state`. The entries for reading are small components that fetch their own
 * unread data and render nothing when there is none. Both end in `MarkAllRead`, which runs the
 * mutation and reports a failure.
 */
import { useMarkAllChatSessionsRead } from '@quorvel/core/chat/chat-mutations.ts'
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { useMarkAllInboxRead } from '@quorvel/core/inbox/archive-batches.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useQuery } from '@tanstack/react-query'
import { CheckCheck, Link, RotateCcw, SquareArrowOutUpRight } from 'lucide-react'
import { toast } from 'sonner'
import { toastCopied } from '../../platform/toast-copied.ts'
import type { useRowMenu } from '../../popups/point-menu.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import type { RailSpaceId } from '../../layout/space-for-path.ts'
import { RAIL_SPACES, useRailOrderStore } from './rail-order.ts'

interface RailSpaceMenuProps {
  space: RailSpaceId
  href: string
  title: string
  state: ReturnType<typeof useRowMenu>
}

/** The context menu of a space in the rail, such as Work or Chat. */
export function RailSpaceMenu({ space, href, title, state }: RailSpaceMenuProps) {
  const { t } = useT('layout')
  const { t: common } = useT('common')
  const { getShareableUrl } = useNavigationActions()
  const navigate = useIntentNavigate()
  // A null `order` means that the default applies, so there is nothing to reset and the entry is
  // disabled. Passing `RAIL_SPACES` to `setOrder` stores null again, because the store recognises
  // the default order.
  const { order, setOrder } = useRailOrderStore()

  // The result of `copyText` goes straight to `toastCopied` together with the message, so the
  // click handler has nothing to wait for.
  const copy = () =>
    toastCopied(
      copyText(getShareableUrl(href)),
      t(($) => $.rail.link_copied),
    )
  return (
    <DropdownMenu open={state.menu.open} onOpenChange={state.onOpenChange}>
      <DropdownMenuContent anchor={state.anchor}>
        <DropdownMenuItem onClick={() => navigate(href, 'foreground-tab', title)}>
          <SquareArrowOutUpRight />
          {common(($) => $.navigation.open_in_new_tab)}
        </DropdownMenuItem>
        <DropdownMenuItem onClick={() => void copy()}>
          <Link />
          {t(($) => $.rail.copy_link)}
        </DropdownMenuItem>
        {space === 'work' && <MarkInboxRead />}
        {space === 'chat' && <MarkChatsRead />}
        <DropdownMenuSeparator />
        <DropdownMenuItem disabled={order === null} onClick={() => setOrder(RAIL_SPACES)}>
          <RotateCcw />
          {t(($) => $.rail.reset_order)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/**
 * As a component of its own, it calls its hooks only when the menu belongs to the work space.
 * `MarkChatsRead` does the same for chat.
 */
function MarkInboxRead() {
  const unread = useInboxUnreadCount(useWorkspaceId())
  const markAll = useMarkAllInboxRead()
  // The separator is part of `MarkAllRead`, so no stray line remains in the menu when the count is
  // 0.
  return unread > 0 && <MarkAllRead mark={markAll} />
}

function MarkChatsRead() {
  // Until the sessions are loaded the list is empty, and the entry stays hidden.
  const { data = [] } = useQuery(chatSessionsOptions(useWorkspaceId()))
  const { mutateAsync } = useMarkAllChatSessionsRead()
  // A session without `unread_count` counts as read. With the counts 2, missing and 0, only the
  // first session's id is sent.
  const unread = data.filter(({ unread_count = 0 }) => unread_count > 0)
  return unread.length > 0 && <MarkAllRead mark={() => mutateAsync(unread.map(({ id }) => id))} />
}

/**
 * `mark` must return a promise that rejects on failure, because the error toast depends on it.
 */
function MarkAllRead({ mark }: { mark: () => Promise<unknown> }) {
  const { t } = useT('layout')
  // Handle the error on the promise. The menu unmounts before the response, and callbacks passed to `mutate` would then
  // not be called.
  const markOrTell = () => mark().catch(() => toast.error(t(($) => $.rail.mark_all_read_failed)))
  return (
    <>
      <DropdownMenuSeparator />
      <DropdownMenuItem onClick={() => void markOrTell()}>
        <CheckCheck />
        {t(($) => $.rail.mark_all_read)}
      </DropdownMenuItem>
    </>
  )
}
