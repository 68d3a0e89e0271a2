/*
 * Builds the context menu of one rail space: opening it in a new tab, copying its link, marking
 * its items as read and resetting the order of the rail. The work and chat spaces each have a
 * small component that finds what is unread and supplies a `mark` function. Both hand it to a
 * shared entry, which runs it as a mutation and reports a failure. After marking, the cached
 * queries are refreshed, and the entry disappears once nothing is unread.
 */
import { api } from '@quorvel/core/api/client.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { chatKeys } from '@quorvel/core/chat/keys.ts'
import { inboxKeys } from '@quorvel/core/inbox/keys.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/ui/dropdown-menu.tsx'
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { CheckCheck, Link, RotateCcw, SquareArrowOutUpRight } from 'lucide-react'
import { toast } from 'sonner'
import type { useRowMenu } from '../../common/point-menu.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { copyText } from '../copy-text.ts'
import type { RailSpaceId } from '../space-for-path.ts'
import { RAIL_SPACES, useRailOrderStore } from './rail-order.ts'

interface RailSpaceMenuProps {
  space: RailSpaceId
  href: string
  title: string
  /**
   * The caller owns the open state and the anchor, so the menu has no trigger of its own.
   */
  state: ReturnType<typeof useRowMenu>
}

/** What a right click on a space offers. */
export function RailSpaceMenu({ space, href, title, state }: RailSpaceMenuProps) {
  const { t } = useT('layout')
  const { t: common } = useT('common')
  const { getShareableUrl } = useNavigationActions()
  const navigate = useIntentNavigate()
  const { order, setOrder } = useRailOrderStore()

  const copy = async () => {
    // The toast depends on the result of `copyText`, so a falsy result shows no confirmation.
    if (await copyText(getShareableUrl(href))) toast.success(t(($) => $.rail.link_copied))
  }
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
 * A component of its own, so that its hooks run only in the menu of the work space.
 */
function MarkInboxRead() {
  const client = useQueryClient()
  const workspaceId = useWorkspaceId()
  const unread = useInboxUnreadCount(workspaceId || undefined)
  const mark = async () => {
    // If this rejects, both refreshes are skipped and the error reaches the mutation in
    // `MarkAllRead`.
    await api.markAllInboxRead()
    refresh(client, inboxKeys.all(workspaceId))
    // The key of the summary takes no workspace id, so it gets its own refresh.
    refresh(client, inboxKeys.summary())
  }
  // With nothing unread this renders nothing. The separator is part of `MarkAllRead`, so it
  // disappears too.
  return unread > 0 && <MarkAllRead mark={mark} />
}

function MarkChatsRead() {
  const client = useQueryClient()
  const workspaceId = useWorkspaceId()
  // Without a workspace id the query is disabled. Until there is data, the empty list keeps the
  // entry hidden.
  const { data = [] } = useQuery({ ...chatSessionsOptions(workspaceId), enabled: workspaceId !== '' })
  // A session without a count is treated as read: of the counts 2, 0 and undefined, only the first
  // is kept.
  const unread = data.filter(({ unread_count = 0 }) => unread_count > 0)
  const mark = async () => {
    try {
      // Sends one request per unread session, all at once. The first failure rejects the whole,
      // which leads to the error toast, but doesn't cancel the other requests.
      await Promise.all(unread.map(({ id }) => api.markChatSessionRead(id)))
    } finally {
      refresh(client, chatKeys.sessions(workspaceId)) // some may be read even when one failed
    }
  }
  return unread.length > 0 && <MarkAllRead mark={mark} />
}

// placeholder: marking as read at once, before the server has answered
function MarkAllRead({ mark }: { mark: () => Promise<void> }) {
  const { t } = useT('layout')
  const { mutate } = useMutation({
    mutationFn: mark,
    // `mutate` doesn't throw, so a rejected `mark` surfaces here.
    onError: () => void toast.error(t(($) => $.rail.mark_all_read_failed)),
  })
  return (
    <>
      <DropdownMenuSeparator />
      <DropdownMenuItem onClick={() => mutate()}>
        <CheckCheck />
        {t(($) => $.rail.mark_all_read)}
      </DropdownMenuItem>
    </>
  )
}
