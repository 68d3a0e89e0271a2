/*
 * Shows which agents are on which chat platform, and lets admins connect further ones or remove
 * bots whose agent is gone. The tab reads channels and agents once and passes them to a row for
 * each platform. The rows report back through callbacks, and the tab remembers which platform is
 * being connected and which connection is being removed. Setting either value mounts its dialog,
 * and clearing it unmounts the dialog again.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { CHANNEL_INTEGRATIONS, type ChannelKey } from '@quorvel/core/channels/messaging-channels.ts'
import type { ChannelConnection } from '@quorvel/core/channels/channel-links.ts'
import { useMessagingChannels, type MessagingChannels } from '@quorvel/core/channels/use-messaging-channels.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { ActorAvatar } from '../actors/actor-avatar.tsx'
import { AppLink } from '../navigation/app-link.tsx'
import { useNavigation } from '../navigation/navigation-context.tsx'
import { SettingsCard } from '../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../settings/blocks/settings-section.tsx'
import { SettingsTab } from '../settings/blocks/settings-tab.tsx'
import { settingsHref } from '../settings/navigation/settings-address.ts'
import { ChannelDisconnectDialog } from './channel-disconnect-dialog.tsx'
import { ChannelConnectDialog } from './connect/channel-connect-dialog.tsx'
import { IntegrationChannelIcon } from './integration-channel-icon.tsx'

/** The settings tab that connects agents to chat platforms. */
export function ChannelsTab() {
  const { t } = useT('settings')
  const channels = useMessagingChannels()
  const agents = useQuery(agentListOptions(channels.wsId))
  // Also serves as the key of the dialog, so state from one platform is not carried over to
  // another.
  const [connecting, setConnecting] = useState<ChannelKey>()
  const [leaving, setLeaving] = useState<ChannelConnection>()
  useWithoutIntegration()

  const { queries, isAdmin } = channels
  // Admins see each platform, others just those that are set up. A platform that is loading or has
  // failed stays in the list, since it is not yet known whether it is set up. Its row can
  // therefore disappear for a member once the answer arrives.
  const shown = CHANNEL_INTEGRATIONS.filter((key) => {
    const { data, isPending, isError } = queries[key]
    return isAdmin || data?.configured || isPending || isError
  })
  const nameOf = (key: ChannelKey) => t(($) => $[key].section_title)
  // The card on permissions is fixed text and is not derived from the rights that the channels
  // report. A new platform or a changed rule has to be entered there as well.
  return (
    <SettingsTab title={t(($) => $.page.tabs.channels)} scope="workspace">
      <SettingsCard>
        {shown.map((key) => (
          <ChannelRow
            key={key}
            channel={key}
            channels={channels}
            agents={agents.data}
            hasAgentsFailed={agents.isError}
            onConnect={() => setConnecting(key)}
            onDisconnect={setLeaving}
          />
        ))}
      </SettingsCard>
      <SettingsSection title={t(($) => $.channels.permissions_title)}>
        <SettingsCard>
          <SettingsRow label={[nameOf('lark'), nameOf('dingtalk')].join(', ')}>
            <span className="text-muted-foreground">{t(($) => $.channels.owner_or_admin)}</span>
          </SettingsRow>
          <SettingsRow label={[nameOf('slack'), nameOf('wecom'), nameOf('telegram'), nameOf('weixin')].join(', ')}>
            <span className="text-muted-foreground">{t(($) => $.channels.admin_only)}</span>
          </SettingsRow>
        </SettingsCard>
      </SettingsSection>
      {connecting && (
        <ChannelConnectDialog
          key={connecting}
          agents={agents.data ?? []}
          firstChannel={connecting}
          open
          onOpenChange={() => setConnecting(undefined)}
        />
      )}
      {leaving && <ChannelDisconnectDialog connection={leaving} open onOpenChange={() => setLeaving(undefined)} />}
    </SettingsTab>
  )
}

/**
 * Removes the URL parameter "integration" that search results and old links contain. The page has no separate view for
 * each platform.
 */
function useWithoutIntegration(): void {
  const { pathname, searchParams, replace } = useNavigation()
  const hasIntegration = searchParams.has('integration')
  // As an effect event it reads the current path and parameters without being a dependency. The
  // effect thus reacts to the parameter appearing or going, and not to each change of the address.
  // Once the parameter is gone, the condition is false and nothing more happens.
  const clean = useEffectEvent(() => replace(settingsHref(pathname, searchParams, 'channels')))
  useEffect(() => {
    if (hasIntegration) clean()
  }, [hasIntegration])
}

interface ChannelRowProps {
  channel: ChannelKey
  channels: MessagingChannels
  /**
   * Undefined until the agents have loaded, which is different from an empty list.
   */
  agents: readonly Agent[] | undefined
  /**
   * Matters only while there is no list. After a failed refetch the agents loaded earlier remain
   * in use.
   */
  hasAgentsFailed: boolean
  onConnect: () => void
  /**
   * Called just for bots whose agent is gone. Connected agents link to their own page instead.
   */
  onDisconnect: (connection: ChannelConnection) => void
}

function ChannelRow({ channel, channels, agents, hasAgentsFailed, onConnect, onDisconnect }: ChannelRowProps) {
  const { t } = useT('settings')
  const paths = useWorkspacePaths()
  const { queries, isAdmin, available } = channels
  const query = queries[channel]
  const connections = channels.connections.filter((one) => one.channel === channel)
  const isConnected = ({ id }: Agent) => connections.some(({ installation }) => installation.agent_id === id)
  const connected = agents?.filter(isConnected) ?? []
  // Archived agents and those already on this platform do not count. The comparison with `true`
  // makes this false while the agents are unknown, which keeps the button disabled.
  const canConnect = agents?.some((agent) => !agent.archived_at && !isConnected(agent)) === true
  // Bots whose agent is not in the list. With bots for "a" and "gone" and a list that holds only
  // "a", the second bot is orphaned. Without the check for `agents`, each bot would look orphaned
  // during loading and be offered for removal.
  const orphaned =
    isAdmin && agents
      ? connections.filter(({ installation }) => !agents.some(({ id }) => id === installation.agent_id))
      : []
  // Tested before `isLoading` in the markup, because a failed list of agents is also missing and
  // would otherwise show as loading for good.
  const hasFailed = query.isError || (hasAgentsFailed && !agents)
  const isLoading = query.isPending || !agents
  // Orphaned bots count as connections here, so the text for a platform without agents does not
  // appear next to them. The retry button repeats the platform's query alone and is therefore not
  // offered when just the agents failed. The connect button can be focused while disabled, so that
  // its hint on why nobody can be connected is reachable by keyboard.
  return (
    <div data-channel={channel} className="flex min-h-14 items-center gap-3 py-2.5 pr-3 pl-4">
      <IntegrationChannelIcon channel={channel} />
      <div className="min-w-0 flex-1">
        <div className="text-body font-medium">{t(($) => $[channel].section_title)}</div>
        <div className="mt-0.5 flex min-w-0 flex-wrap items-center gap-x-3 gap-y-1 text-caption text-muted-foreground">
          {hasFailed ? (
            <span role="alert">{t(($) => $.integrations.status_unknown)}</span>
          ) : isLoading ? (
            t(($) => $.integrations.status_loading)
          ) : connected.length + orphaned.length > 0 ? (
            connected.map(({ id, name }) => (
              <AppLink
                key={id}
                href={`${paths.agentDetail(id)}?view=channels`}
                className="flex max-w-48 items-center gap-1.5 rounded-xs hover:text-foreground hover:underline"
              >
                <ActorAvatar actorType="agent" actorId={id} size="xs" profileLink={false} />
                <span className="truncate">{name}</span>
              </AppLink>
            ))
          ) : (
            t(($) => $.channels.disconnected)
          )}
          {orphaned.map((connection) => (
            <span key={connection.installation.id} className="flex items-center gap-1.5">
              {t(($) => $.channels.agent_unavailable)}
              <Button size="xs" variant="ghost" onClick={() => onDisconnect(connection)}>
                {t(($) => $.channels.disconnect)}
              </Button>
            </span>
          ))}
          {isAdmin && query.isSuccess && !query.data.configured && <span>{t(($) => $.channels.unavailable)}</span>}
        </div>
      </div>
      {query.isError ? (
        <Button size="sm" variant="outline" onClick={() => void query.refetch()}>
          {t(($) => $.lark.install_retry)}
        </Button>
      ) : (
        isAdmin &&
        available(channel) && (
          <TooltipHint label={agents && !canConnect && t(($) => $.channels.connect_none)}>
            <Button size="sm" variant="outline" disabled={!canConnect} focusableWhenDisabled onClick={onConnect}>
              {t(($) => $.channels.connect)}
            </Button>
          </TooltipHint>
        )
      )}
    </div>
  )
}
