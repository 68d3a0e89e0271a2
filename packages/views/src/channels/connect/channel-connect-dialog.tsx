/*
 * Takes the user from picking an agent and a platform to the panel that authorizes the bot.
 * ChannelConnectSteps holds the chosen agent id, the platform and a flag for the current step, and
 * clicking a platform button moves on to the second step. Both steps read the same
 * `useMessagingChannels` result, so a change in rights or availability reaches whichever step is
 * shown. The second step chooses a panel by platform and, for WeCom, also by method, and hands it
 * the workspace id, the agent id and the close callback.
 */
import { CHANNEL_INTEGRATIONS, type ChannelKey } from '@quorvel/core/channels/messaging-channels.ts'
import { useMessagingChannels, type MessagingChannels } from '@quorvel/core/channels/use-messaging-channels.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { ExternalLink } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { openExternal } from '../../platform/open-external.ts'
import { channelGuideUrl } from '../channel-guide.ts'
import { IntegrationChannelIcon } from '../integration-channel-icon.tsx'
import { ChannelCredentials } from './channel-credentials.tsx'
import { LarkChannelAuthorization } from './lark-channel-authorization.tsx'
import { WecomChannelAuthorization } from './wecom-channel-authorization.tsx'
import { WeixinChannelAuthorization } from './weixin-channel-authorization.tsx'

/**
 * `firstChannel` is read once, when the steps mount, and doesn't skip the first step. It only
 * shows that platform's button as pressed, and the user still has to click a platform to go on.
 */
interface ChannelConnectStepsProps {
  /** The agents that the user can select. */
  agents: readonly Agent[]
  /** The agent to connect. If it is set, the user doesn't select one. */
  fixedAgent?: Agent | undefined
  /** The initially selected platform. */
  firstChannel?: ChannelKey | undefined
}

interface ChannelConnectDialogProps extends ChannelConnectStepsProps {
  open: boolean
  /**
   * Also called with false by the Close buttons and by panels that have finished. The caller owns
   * `open` and has to update it, otherwise the dialog stays.
   */
  onOpenChange: (open: boolean) => void
}

/** Connects an agent to a chat platform in two steps: choosing both, then authorizing the bot. */
export function ChannelConnectDialog({ open, onOpenChange, ...props }: ChannelConnectDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="sm:max-w-lg">
        {/* The content is only mounted while the dialog is open, so that closing the dialog stops a running
            authorization. */}
        <ChannelConnectSteps {...props} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

/**
 * Without children there is no description, as in the second step's warning, where the notice
 * carries the explanation.
 */
function StepHeader({ children }: { children?: ReactNode }) {
  const { t } = useT('settings')
  return (
    <DialogHeader>
      <DialogTitle>{t(($) => $.channels.connect_title)}</DialogTitle>
      {children && <DialogDescription>{children}</DialogDescription>}
    </DialogHeader>
  )
}

interface StepProps extends ChannelConnectStepsProps {
  onClose: () => void
}

/**
 * Returns a function that translates a platform's name. Lark and Feishu share a key. New connections are always made on
 * Feishu, so its name is used.
 */
function usePlatformName() {
  // Any other key is looked up in the translation section of the same name, for example
  // `$.wecom.section_title` for 'wecom', so a new channel key needs such a section.
  const { t } = useT('settings')
  return (channel: ChannelKey): string =>
    channel === 'lark' ? t(($) => $.lark.region_feishu) : t(($) => $[channel].section_title)
}

/**
 * Holds the state that has to survive the change of step. The agent is kept as an id and looked up
 * on each render, so refreshed data in `agents` shows up at once. An agent that disappears from
 * the list becomes undefined, which the second step answers with a warning.
 */
function ChannelConnectSteps({ agents, fixedAgent, firstChannel, onClose }: StepProps) {
  const channels = useMessagingChannels()
  const [agentId, setAgentId] = useState(fixedAgent?.id ?? '')
  const [channel, setChannel] = useState(firstChannel)
  // Changes only from false to true. A different choice needs a reopened dialog, which mounts the
  // steps with fresh state.
  const [isAuthorizing, setAuthorizing] = useState(false)
  // A fixed agent takes precedence over the id and doesn't have to be in `agents`.
  const agent = fixedAgent ?? agents.find(({ id }) => id === agentId)
  if (isAuthorizing) return <AuthorizeStep {...{ channels, agent, channel, onClose }} />
  return (
    <ChooseStep
      {...{ channels, agents, fixedAgent, agent, channel, onClose }}
      onAgentChange={setAgentId}
      onChoose={(next) => {
        // React applies both updates in one render, so the second step doesn't first mount with
        // the earlier platform, for example with `firstChannel`.
        setChannel(next)
        setAuthorizing(true)
      }}
    />
  )
}

interface ChooseStepProps {
  channels: MessagingChannels
  agents: readonly Agent[]
  /**
   * Only decides whether a plain name or a select is shown. The checks use `agent`, which is the
   * same object when this is set.
   */
  fixedAgent: Agent | undefined
  agent: Agent | undefined
  channel: ChannelKey | undefined
  onAgentChange: (agentId: string) => void
  onChoose: (channel: ChannelKey) => void
  onClose: () => void
}

/**
 * Platforms that make no sense for the user or the agent are left out, while those that can't be
 * used at the moment stay visible as disabled buttons, with a note where a reason is known.
 * Clicking an enabled button selects the platform and continues at once, so there is no separate
 * button for the next step.
 */
function ChooseStep({
  channels,
  agents,
  fixedAgent,
  agent,
  channel,
  onAgentChange,
  onChoose,
  onClose,
}: ChooseStepProps) {
  const { t } = useT('settings')
  const platformName = usePlatformName()
  const [agentLabelId, platformLabelId] = [useId(), useId()]
  const { queries, connections, isAdmin, canManage, available } = channels
  // One manageable platform is enough to list an agent. If the user may only manage Slack for it,
  // the agent can be selected, but its other platform buttons are disabled.
  const manageable = agents.filter(
    (candidate) => !candidate.archived_at && CHANNEL_INTEGRATIONS.some((key) => canManage(key, candidate)),
  )
  // Administrators also see platforms that aren't configured. For other users, a query without
  // data counts as not configured. Platforms that the chosen agent is already connected to are
  // left out: with a Slack connection for agent A, Slack disappears when A is chosen and comes
  // back for an agent B that has none.
  const offered = CHANNEL_INTEGRATIONS.filter(
    (key) =>
      (isAdmin || queries[key].data?.configured) &&
      !(agent && connections.some((one) => one.channel === key && one.installation.agent_id === agent.id)),
  )
  // The first match wins: a failed query, then an unavailable platform, then missing rights.
  // Rights are only checked once an agent is chosen, so before that a button can be disabled
  // without a note. A failed query doesn't disable the button by itself, as that depends on
  // `available` and `canManage`.
  const noteOf = (key: ChannelKey) => {
    if (queries[key].isError) return t(($) => $.integrations.status_unknown)
    if (!available(key)) return t(($) => $.channels.unavailable)
    return agent && !canManage(key, agent) ? t(($) => $.channels.ask_admin) : undefined
  }
  // The first entry has the same empty value that the select gets while no agent is chosen.
  // Picking it clears the choice and disables the platform buttons again.
  const items = [
    { value: '', label: t(($) => $.channels.choose_agent) },
    ...manageable.map(({ id, name }) => ({ value: id, label: name })),
  ]
  return (
    <>
      <StepHeader>{t(($) => $.channels.choose_description)}</StepHeader>
      <Field>
        <FieldLabel id={agentLabelId}>{t(($) => $.channels.agent_label)}</FieldLabel>
        {fixedAgent ? (
          <p aria-labelledby={agentLabelId}>{fixedAgent.name}</p>
        ) : (
          <Select items={items} value={agent?.id ?? ''} onValueChange={(next) => onAgentChange(next ?? '')}>
            <SelectTrigger aria-labelledby={agentLabelId} className="w-full">
              <SelectValue />
            </SelectTrigger>
            <SelectContent />
          </Select>
        )}
      </Field>
      <div role="group" aria-labelledby={platformLabelId} className="flex flex-col gap-1.5">
        <span id={platformLabelId} className="text-label">
          {t(($) => $.channels.platform_label)}
        </span>
        {offered.map((key) => {
          // A fixed agent doesn't pass through the `manageable` filter, so the button itself has
          // to check whether the agent is archived.
          const note = noteOf(key)
          return (
            <button
              key={key}
              type="button"
              aria-pressed={key === channel}
              disabled={!agent || Boolean(agent.archived_at) || !available(key) || !canManage(key, agent)}
              className={cn(
                'flex h-11 items-center gap-3 rounded-button border border-input px-2.5 text-left',
                'enabled:hover:bg-surface-hover disabled:border-border disabled:text-muted-foreground',
                'aria-pressed:border-foreground aria-pressed:bg-accent',
              )}
              onClick={() => onChoose(key)}
            >
              <IntegrationChannelIcon channel={key} />
              <span className="min-w-0 flex-1 truncate font-medium">{platformName(key)}</span>
              {note && <span className="flex-none text-caption text-muted-foreground">{note}</span>}
            </button>
          )
        })}
      </div>
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          {t(($) => $.lark.install_close)}
        </Button>
      </DialogFooter>
    </>
  )
}

interface AuthorizeStepProps {
  channels: MessagingChannels
  agent: Agent | undefined
  channel: ChannelKey | undefined
  onClose: () => void
}

/**
 * If the check below starts to fail during a scan, the panel unmounts, which also ends the polling
 * of a Lark session. An existing connection is deliberately no reason to stop here: a successful
 * scan refreshes the installations while the panel still shows its success text, and such a check
 * would replace that text with the warning.
 */
function AuthorizeStep({ channels, agent, channel, onClose }: AuthorizeStepProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  const platformName = usePlatformName()
  // Has to stay above the early return, because React needs the same hooks in the same order on
  // each render. The value only matters while `canScan` is true.
  const [method, setMethod] = useState<WecomMethod>('scan')
  const { wsId, queries, canManage, available } = channels
  // Checked again here, because the user's rights and the available platforms can change while the dialog is open.
  if (!agent || !channel || !canManage(channel, agent) || !available(channel))
    return (
      <>
        <StepHeader />
        <Notice tone="warning">{t(($) => $.channels.connection_changed)}</Notice>
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            {t(($) => $.lark.install_close)}
          </Button>
        </DialogFooter>
      </>
    )
  // Weixin's panel receives this as `onGuide`, and the link below the header is left out for that
  // platform.
  const openGuide = () => openExternal(channelGuideUrl(channel, locale))
  // Passes the id and not the agent object. The install hook begins a new session when `agentId`
  // changes, and a string stays equal when the agent list is refreshed.
  const shared = { workspaceId: wsId, agentId: agent.id, onClose }
  // False for other platforms and while the WeCom query has no data. `method` starts as 'scan' for
  // all platforms, so the choice of panel needs both conditions: Slack has the method 'scan' too,
  // but gets the credentials form because `canScan` is false.
  const canScan = channel === 'wecom' && queries.wecom.data?.scan_install_supported === true
  return (
    <>
      <StepHeader>
        {t(($) => $.channels.authorize_description, { agent: agent.name, platform: platformName(channel) })}
      </StepHeader>
      {channel !== 'weixin' && (
        <Button variant="link" className="justify-self-start" onClick={openGuide}>
          {t(($) => $.channels.setup_guide)}
          <ExternalLink size={14} />
        </Button>
      )}
      {canScan && <MethodSelect value={method} onChange={setMethod} />}
      {channel === 'lark' ? (
        <LarkChannelAuthorization {...shared} region="feishu" />
      ) : channel === 'weixin' ? (
        <WeixinChannelAuthorization {...shared} onGuide={openGuide} />
      ) : canScan && method === 'scan' ? (
        <WecomChannelAuthorization {...shared} />
      ) : (
        <ChannelCredentials {...shared} channel={channel} />
      )}
    </>
  )
}

type WecomMethod = 'scan' | 'credentials'

/**
 * Switching replaces the panel below, so anything typed into the credentials form is lost when the
 * user goes back to scanning.
 */
function MethodSelect({ value, onChange }: { value: WecomMethod; onChange: (method: WecomMethod) => void }) {
  const { t } = useT('settings')
  const id = useId()
  // `as const` keeps the literal types of WecomMethod, which would otherwise widen to string. An
  // empty selection is ignored below, so one method stays selected.
  const items = [
    { value: 'scan' as const, label: t(($) => $.wecom.scan_option_title) },
    { value: 'credentials' as const, label: t(($) => $.wecom.byo_dialog_title) },
  ]
  return (
    <Field>
      <FieldLabel id={id}>{t(($) => $.channels.method_label)}</FieldLabel>
      <Select items={items} value={value} onValueChange={(next) => next && onChange(next)}>
        <SelectTrigger aria-labelledby={id} className="w-full">
          <SelectValue />
        </SelectTrigger>
        <SelectContent />
      </Select>
    </Field>
  )
}
