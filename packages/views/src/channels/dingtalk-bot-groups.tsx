/*
 * Lists the group chats of one DingTalk bot, with the recently active ones on top and the inactive
 * ones in a section that can be opened. The active groups and their loading state come from the
 * parent, while the inactive section loads its own pages once it is opened. Both parts render
 * their rows through the same list component. That list also lets the user forget a group after a
 * confirmation, and then refreshes the workspace's group data.
 */
import { api } from '@quorvel/core/api/client.ts'
import type { DingTalkGroup } from '@quorvel/core/api/endpoints/channels.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { withoutEvents } from '@quorvel/core/cache/without-events.ts'
import { dingtalkKeys } from '@quorvel/core/channels/channel-keys.ts'
import { groupsOfBot, type BotGroup } from '@quorvel/core/channels/dingtalk-groups.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useInfiniteQuery, useQueryClient } from '@tanstack/react-query'
import { ChevronRight } from 'lucide-react'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../modals/confirm.tsx'

interface DingTalkBotGroupsProps {
  workspaceId: string
  /**
   * Decides where the inactive groups are loaded from: the agent's endpoint if it is set,
   * otherwise the workspace's.
   */
  agentId?: string
  installationId: string
  /** The groups that were active recently. */
  groups: readonly DingTalkGroup[]
  /** The number of groups that weren't active recently. */
  inactiveCount?: number
  /**
   * Shows a button for forgetting on each row. It is off unless the parent sets it.
   */
  canForget?: boolean
  /**
   * Takes precedence over isError, so the loading text replaces the error if both are true. The
   * inactive section is hidden in either case.
   */
  isLoading: boolean
  isError: boolean
  onRetry: () => void
  showDescription?: boolean
}

/** Lists the group chats of a DingTalk bot. */
export function DingTalkBotGroups(props: DingTalkBotGroupsProps) {
  const { installationId, groups, inactiveCount = 0, isLoading, isError, onRetry, showDescription = true } = props
  const { t } = useT('settings')
  // If this is empty, the text depends on inactiveCount: with 3 inactive groups it says that none
  // were active recently, with 0 that there are no groups.
  const active = groupsOfBot(groups, installationId)
  return (
    <div className="flex flex-col gap-2 text-label font-normal">
      {showDescription && <p className="text-muted-foreground">{t(($) => $.dingtalk.groups_description)}</p>}
      {isLoading ? (
        <p className="text-muted-foreground">{t(($) => $.dingtalk.groups_loading)}</p>
      ) : isError ? (
        <div role="alert" className="flex items-center gap-3">
          {t(($) => $.dingtalk.groups_error)}
          <Button size="xs" variant="outline" onClick={onRetry}>
            {t(($) => $.dingtalk.groups_retry)}
          </Button>
        </div>
      ) : active.length === 0 ? (
        <p className="text-muted-foreground">
          {inactiveCount > 0 ? t(($) => $.dingtalk.groups_no_recent) : t(($) => $.dingtalk.groups_empty)}
        </p>
      ) : (
        <GroupList {...props} entries={active} />
      )}
      {!isLoading && !isError && inactiveCount > 0 && <InactiveGroups {...props} inactiveCount={inactiveCount} />}
    </div>
  )
}

/**
 * Is mounted only if inactiveCount is above 0. The number in its heading is that prop, not the
 * number of rows loaded so far, so it is known before the first request.
 */
function InactiveGroups(props: DingTalkBotGroupsProps & { inactiveCount: number }) {
  const { workspaceId, agentId, installationId, inactiveCount } = props
  const { t } = useT('settings')
  // The panel with this id stays in the document while closed and only its content is removed, so
  // aria-controls keeps pointing to an existing element.
  const id = useId()
  // Controls the panel and also enables the query, so nothing is requested before the user opens
  // the section.
  const [isOpen, setOpen] = useState(false)
  const pages = useInfiniteQuery({
    queryKey: dingtalkKeys.inactiveGroups(workspaceId, installationId, agentId),
    // The page parameter is the offset of the first group to load. It starts at 0, and each later
    // page uses the next_offset of the page before. If the first response says 50, the second
    // request starts at 50.
    queryFn: ({ pageParam }) => {
      const search = { activity: 'inactive', installationId, offset: pageParam } as const
      // Both endpoints take the same search. The agent id is part of the query key, so their
      // results are cached separately.
      return agentId ? api.listAgentDingTalkGroups(agentId, search) : api.listDingTalkGroups(workspaceId, search)
    },
    initialPageParam: 0,
    // Uses || instead of ??, so that 0 also means the end. An offset of 0 would load the first
    // page again. With undefined, hasNextPage becomes false and the button for more groups
    // disappears.
    getNextPageParam: (last) => last.next_offset || undefined,
    enabled: isOpen,
    ...withoutEvents,
  })
  // Joins the pages in the order in which they were loaded. Before the first response there are no
  // pages, and the list is empty.
  const entries = groupsOfBot(pages.data?.pages.flatMap(({ groups }) => groups) ?? [], installationId)
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={id}
        className="group flex items-center gap-1 rounded-xs text-muted-foreground hover:text-foreground"
        onClick={() => setOpen(!isOpen)}
      >
        <ChevronRight size={14} aria-hidden className="transition-[rotate] group-aria-expanded:rotate-90" />
        {t(($) => $.dingtalk.groups_inactive, { count: inactiveCount })}
      </button>
      <div id={id} hidden={!isOpen} className="mt-2">
        {isOpen &&
          (pages.isPending ? (
            <p className="text-muted-foreground">{t(($) => $.dingtalk.groups_loading)}</p>
          ) : pages.isError ? (
            <Button size="xs" variant="outline" onClick={() => void pages.refetch()}>
              {t(($) => $.dingtalk.groups_retry)}
            </Button>
          ) : (
            <>
              <GroupList {...props} entries={entries} />
              {pages.hasNextPage && (
                <Button
                  size="xs"
                  variant="ghost"
                  disabled={pages.isFetchingNextPage}
                  onClick={() => void pages.fetchNextPage()}
                >
                  {pages.isFetchingNextPage
                    ? t(($) => $.dingtalk.groups_loading)
                    : t(($) => $.dingtalk.groups_load_more)}
                </Button>
              )}
            </>
          ))}
      </div>
    </div>
  )
}

/**
 * Both callers spread their own props into the list, and it picks out the few that it needs
 * besides the entries.
 */
type GroupListProps = Pick<DingTalkBotGroupsProps, 'workspaceId' | 'installationId' | 'canForget'> & {
  entries: readonly BotGroup[]
}

/**
 * Renders one row per group and a single confirmation dialog for all rows. A group without a title
 * gets a placeholder name. The time and the mention count are shown together, and only if the bot
 * has a last_active_at.
 */
function GroupList({ entries, canForget = false, workspaceId, installationId }: GroupListProps) {
  const { t } = useT('settings')
  const client = useQueryClient()
  const timeAgo = useTimeAgo()
  // The conversation id of the group to forget. It also serves as the dialog's open flag:
  // undefined means closed.
  const [forgotten, setForgotten] = useState<string>()
  const idLabel = t(($) => $.dingtalk.conversation_id_label)
  return (
    <ul className="divided">
      {entries.map(({ group, bot }) => (
        <li key={group.conversation_id} className="group/row py-1.5">
          <div className="flex min-h-6 items-center gap-2">
            <span className="truncate font-medium">
              {group.conversation_title || t(($) => $.dingtalk.group_untitled)}
            </span>
            {canForget && (
              <Button
                size="xs"
                variant="ghost"
                className="opacity-0 group-hover/row:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-100"
                onClick={() => setForgotten(group.conversation_id)}
              >
                {t(($) => $.dingtalk.group_forget)}
              </Button>
            )}
          </div>
          <div className="flex flex-wrap gap-x-3 text-caption text-muted-foreground">
            <TooltipHint label={idLabel}>
              {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard reaches its tooltip */}
              <span role="note" tabIndex={0} aria-label={`${idLabel} ${group.conversation_id}`} className="font-mono">
                {group.conversation_id}
              </span>
            </TooltipHint>
            {bot.last_active_at && (
              <span>
                {t(($) => $.dingtalk.group_last_active, { time: timeAgo(bot.last_active_at) })} ·{' '}
                {t(($) => $.dingtalk.group_mentions, { count: bot.mention_count })}
              </span>
            )}
          </div>
        </li>
      ))}
      <Confirm
        open={forgotten !== undefined}
        onOpenChange={() => setForgotten(undefined)}
        title={t(($) => $.dingtalk.group_forget_title)}
        description={t(($) => $.dingtalk.group_forget_description)}
        cancelLabel={t(($) => $.dingtalk.group_forget_cancel)}
        confirmLabel={t(($) => $.dingtalk.group_forget_confirm)}
        destructive
        failure={t(($) => $.dingtalk.group_forget_failed)}
        onConfirm={async () => {
          // Narrows the type to a string and makes sure that no request is sent without an id.
          if (!forgotten) return
          // The order matters: a rejected request skips both the refresh and the success message.
          await api.forgetDingTalkGroup(workspaceId, installationId, forgotten)
          // Is awaited so that the message appears only after the refresh has finished.
          await refreshAndWait(client, [dingtalkKeys.groups(workspaceId)])
          toast.success(t(($) => $.dingtalk.group_forget_success))
        }}
      />
    </ul>
  )
}
