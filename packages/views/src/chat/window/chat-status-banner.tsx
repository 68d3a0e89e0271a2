/*
 * Picks at most one notice about the state of the agent and renders it in the same column as the
 * messages. `chatStatusBanner` makes the choice from the controller's flags, and small components
 * supply the icon, the translated text and, in one case, a link. It uses no hooks itself; those
 * are in the components, so it can return early and be called like a normal function.
 */
import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import type { ChatController } from '@quorvel/core/chat/chat-controller.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice, type NoticeProps } from '@quorvel/ui/components/notice.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Archive, Bot, CircleAlert, Lock, Server, WifiOff, type LucideIcon } from 'lucide-react'
import { AppLink } from '../../navigation/app-link.tsx'
import { CHAT_COLUMN, CHAT_GUTTER } from '../messages/chat-column.ts'

interface BannerProps extends Pick<NoticeProps, 'tone' | 'action'> {
  icon: LucideIcon
  text: string
}

/**
 * The text is cut to one line, and the tooltip holds the full text. It is focusable, so that the
 * keyboard can reach it too.
 */
const Banner = ({ icon: Icon, text, ...notice }: BannerProps) => (
  <div className={CHAT_GUTTER}>
    <div className={CHAT_COLUMN}>
      <Notice icon={<Icon />} className="mb-1.5 items-center py-0.5 [&>span]:mt-0" {...notice}>
        <TruncatedTooltip content={text} focusable>
          <span className="block truncate">{text}</span>
        </TruncatedTooltip>
      </Notice>
    </div>
  </div>
)

interface NamedBannerProps {
  agentName: string | undefined
}

/**
 * Uses `||` and not `??`, so that a name of nothing but spaces also gives the fallback: it is
 * trimmed to an empty string, which `??` would keep.
 */
function useAgentText(agentName: string | undefined): string {
  const { t } = useT('chat')
  return agentName?.trim() || t(($) => $.offline_banner.fallback_name)
}

function NoAgentBanner() {
  const { t } = useT('chat')
  return <Banner icon={Bot} text={t(($) => $.no_agent_banner)} />
}

function AgentAccessRevokedBanner({ agentName }: NamedBannerProps) {
  const { t } = useT('chat')
  const name = useAgentText(agentName)
  return <Banner icon={Lock} text={t(($) => $.agent_access_revoked_banner, { name })} />
}

function ArchivedAgentBanner({ agentName }: NamedBannerProps) {
  const { t } = useT('chat')
  const name = useAgentText(agentName)
  return <Banner icon={Archive} text={t(($) => $.archived_agent_banner, { name })} />
}

/**
 * Needs the agent's ID as well as its name, because the button links to the general view of that
 * agent's page. The fallback name has its own translation here, so `useAgentText` isn't used.
 */
function RuntimeRequiredBanner({ agentId, agentName }: NamedBannerProps & { agentId: string }) {
  const { t } = useT('chat')
  const paths = useWorkspacePaths()
  const name = agentName?.trim() || t(($) => $.runtime_required_banner.fallback_name)
  return (
    <Banner
      icon={Server}
      tone="warning"
      text={t(($) => $.runtime_required_banner.message, { name })}
      action={
        <Button variant="outline" size="xs" render={<AppLink href={`${paths.agentDetail(agentId)}?view=general`} />}>
          {t(($) => $.runtime_required_banner.action)}
        </Button>
      }
    />
  )
}

function OfflineBanner({
  agentName,
  availability,
}: NamedBannerProps & { availability?: AgentAvailability | undefined }) {
  const { t } = useT('chat')
  const name = useAgentText(agentName)
  if (availability === 'unstable')
    return <Banner icon={CircleAlert} tone="warning" text={t(($) => $.offline_banner.unstable, { name })} />
  return availability === 'offline' && <Banner icon={WifiOff} text={t(($) => $.offline_banner.offline, { name })} />
}

/**
 * Returns a banner that tells why the agent can't reply. If there are several reasons, it only shows the most important
 * one.
 */
export function chatStatusBanner(chat: ChatController) {
  // The order of the checks is the priority. An archived agent that also has no runtime gets the
  // archived banner, because that check comes first.
  const { activeAgent, availability } = chat
  const agentName = activeAgent?.name
  if (chat.noAgent) return <NoAgentBanner />
  if (chat.isAgentAccessRevoked) return <AgentAccessRevokedBanner agentName={agentName} />
  if (chat.isAgentArchived) return <ArchivedAgentBanner agentName={agentName} />
  // The link needs an ID, so without an active agent this case is skipped even if no runtime is
  // bound.
  if (activeAgent && !chat.isAgentRuntimeBound)
    return <RuntimeRequiredBanner agentId={activeAgent.id} agentName={agentName} />
  // The availability is tested here although `OfflineBanner` tests it again. Without this check an
  // element would be returned for every other value, and the caller, which compares with `null`,
  // would open an empty slot.
  if (availability === 'offline' || availability === 'unstable')
    return <OfflineBanner agentName={agentName} availability={availability} />
  return null
}
