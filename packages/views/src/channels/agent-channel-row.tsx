/*
 * Renders one bot of an agent with its platform, name and status and, depending on the channel and
 * the user's rights, a chat link, a notice about a permission, a list of groups and a menu. Nearly
 * everything is derived during rendering from the connection and the result of `useDingTalkBot`.
 * That one query feeds the identity, the time of the last message and the groups, so a refetch
 * updates them together. The only state kept here is whether the dialog for disconnecting is open.
 */
import { larkAppPage, channelChatLink, type ChannelConnection } from '@quorvel/core/channels/channel-links.ts'
import { timeOf } from '@quorvel/core/lib/time-of.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { BookOpen, ChevronRight, Ellipsis, ExternalLink, TriangleAlert, Unplug } from 'lucide-react'
import { useState } from 'react'
import { openExternal } from '../platform/open-external.ts'
import { ChannelDisconnectDialog } from './channel-disconnect-dialog.tsx'
import { channelGuideUrl } from './channel-guide.ts'
import { DingTalkBotGroups } from './dingtalk-bot-groups.tsx'
import { IntegrationChannelIcon } from './integration-channel-icon.tsx'
import { useDingTalkBot } from './use-dingtalk-bot.ts'

/** A DingTalk app needs this permission to read its bot's name and groups. */
const DINGTALK_CHAT_MANAGE_PERMISSION = 'qyapi_chat_manage'

interface AgentChannelRowProps {
  connection: ChannelConnection
  /**
   * Decides about the menu and the notice on the missing permission. The name, the status and the
   * chat link are shown without it.
   */
  canManage: boolean
  /**
   * Handed on to the list of groups. It is separate from `canManage` because the agent's page ties
   * this right to being an admin, while managing is decided for each channel and agent.
   */
  canForgetGroups: boolean
}

/** A row for one of an agent's bots. It shows the name and status, a link to chat with the bot, and a menu. */
export function AgentChannelRow({ connection, canManage, canForgetGroups }: AgentChannelRowProps) {
  const { t } = useT('settings')
  const timeAgo = useTimeAgo()
  const { channel, installation } = connection
  const { query, identity } = useDingTalkBot(connection)
  // Empty while the query is loading or has failed, so the code below needs no separate case for
  // that.
  const groups = query.data?.groups ?? []
  const issue = identity?.bot_identity_issue
  const name = {
    dingtalk: identity?.bot_name,
    wecom: installation.bot_name,
    telegram: installation.bot_username && `@${installation.bot_username}`,
  }[channel as string]
  // Only Lark has this state: its bot counts as waiting until a first message has been recorded.
  // Other channels go straight to the normal status.
  const isWaiting = channel === 'lark' && !installation.first_message_received_at
  // The latest activity of this bot across its groups. A group can hold several bots, so those of
  // other installations are filtered out first. With times of 1000 and 3000 the result is 3000.
  // The leading 0 covers the case without any times, where `Math.max` would otherwise return
  // -Infinity, and a result of 0 hides the text about the last message.
  const lastMessage = Math.max(
    0,
    ...groups
      .flatMap(({ bots }) => bots)
      .filter(({ installation_id }) => installation_id === installation.id)
      .map(({ last_active_at }) => timeOf(last_active_at)),
  )
  const link = channelChatLink(connection)
  const platform = t(($) => $[channel].section_title)
  // DingTalk is assumed to have groups until data arrives, so that the list can show that it is
  // loading or has failed. It goes away only when the loaded data says that groups cannot be
  // discovered.
  const hasGroups = channel === 'dingtalk' && (!query.data || query.data.group_discovery_supported)
  // The status follows a fixed order: an identity issue comes first, then the wait for a message,
  // then normal. The notice below appears for one particular issue, the missing permission, and
  // only for users who can manage the bot. With any other issue the row has the warning status but
  // no advice.
  return (
    <div data-channel-row={channel} className="flex flex-col gap-2 border-surface-border py-2.5 pr-3 pl-4">
      <div className="flex min-h-9 items-center gap-3">
        <IntegrationChannelIcon channel={channel} />
        <div className="min-w-0 flex-1">
          <div className="truncate">
            <span className="font-medium">{platform}</span>
            {name && <span className="text-muted-foreground"> · {name}</span>}
          </div>
          <div className="truncate text-caption text-muted-foreground">
            <span className={cn(issue ? 'text-warning' : !isWaiting && 'text-success')}>
              {issue
                ? t(($) => $.dingtalk.bot_identity_unavailable)
                : isWaiting
                  ? t(($) => $.channels.waiting_message)
                  : t(($) => $.channels.normal)}
            </span>
            {lastMessage > 0 &&
              ` · ${t(($) => $.channels.last_message, { time: timeAgo(new Date(lastMessage).toISOString()) })}`}
          </div>
        </div>
        {link && (
          <Button size="xs" variant="outline" onClick={() => openExternal(link)}>
            {t(($) => $.channels.open)}
            <ExternalLink size={12} />
          </Button>
        )}
        {canManage && <ManageMenu connection={connection} label={t(($) => $.channels.manage, { platform })} />}
      </div>
      {issue === `missing_${DINGTALK_CHAT_MANAGE_PERMISSION}` && canManage && (
        <Notice tone="warning" icon={<TriangleAlert />}>
          {t(($) => $.dingtalk.bot_permission_tooltip_prefix)}{' '}
          <code className="font-mono">{DINGTALK_CHAT_MANAGE_PERMISSION}</code>{' '}
          {t(($) => $.dingtalk.bot_permission_tooltip_suffix)}
        </Notice>
      )}
      {hasGroups && (
        <details className="group/groups">
          <summary className="flex w-fit cursor-pointer list-none items-center gap-1 rounded-xs text-label font-normal text-muted-foreground hover:text-foreground">
            <ChevronRight size={14} aria-hidden className="transition-[rotate] group-open/groups:rotate-90" />
            {t(($) => $.dingtalk.groups_title)}
          </summary>
          <div className="pt-2 pl-4.5">
            <DingTalkBotGroups
              workspaceId={installation.workspace_id}
              agentId={installation.agent_id}
              installationId={installation.id}
              groups={groups}
              inactiveCount={query.data?.inactive_group_counts[installation.id] ?? 0}
              canForget={canForgetGroups}
              isLoading={query.isPending}
              isError={query.isError}
              onRetry={() => void query.refetch()}
              showDescription={false}
            />
          </div>
        </details>
      )}
    </div>
  )
}

/**
 * Disconnecting is available for each channel, while Lark adds links above it. Choosing to
 * disconnect only opens the dialog, and nothing is deleted until that is confirmed.
 */
function ManageMenu({ connection, label }: { connection: ChannelConnection; label: string }) {
  const { t } = useT('settings')
  const locale = useLocale()
  // Kept outside the menu, with the dialog rendered beside it, so that the dialog does not depend
  // on the menu staying open.
  const [isLeaving, setLeaving] = useState(false)
  const { channel, installation } = connection
  // Can be undefined for Lark too. The link to the app is then left out, and the one to the guide
  // remains.
  const appPage = channel === 'lark' ? larkAppPage(installation) : undefined
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger render={<IconButton label={label} />}>
          <Ellipsis />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          {channel === 'lark' && (
            <>
              {appPage && (
                <DropdownMenuItem onClick={() => openExternal(appPage)}>
                  <ExternalLink />
                  {installation.region === 'lark'
                    ? t(($) => $.lark.agent_bot_manage_link_lark)
                    : t(($) => $.lark.agent_bot_manage_link_feishu)}
                </DropdownMenuItem>
              )}
              <DropdownMenuItem onClick={() => openExternal(channelGuideUrl('lark', locale))}>
                <BookOpen />
                {t(($) => $.lark.agent_bot_silent_hint_link)}
              </DropdownMenuItem>
              <DropdownMenuSeparator />
            </>
          )}
          <DropdownMenuItem variant="destructive" onClick={() => setLeaving(true)}>
            <Unplug />
            {t(($) => $.channels.disconnect)}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <ChannelDisconnectDialog connection={connection} open={isLeaving} onOpenChange={setLeaving} />
    </>
  )
}
