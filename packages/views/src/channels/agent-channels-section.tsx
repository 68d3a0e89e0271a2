/*
 * Lists the chat platforms of an agent and offers to add one or to repeat a check that failed.
 * `useMessagingChannels` supplies the connections, a query for each platform and the user's
 * rights, from which the section works out what to show and whether to appear at all. The scroll
 * hook acts on the element rendered here, so it is told whether the section is present.
 */
import { CHANNEL_INTEGRATIONS } from '@quorvel/core/channels/messaging-channels.ts'
import { useMessagingChannels } from '@quorvel/core/channels/use-messaging-channels.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Plus } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { ObjectSection, ObjectSectionAction, ObjectSectionCard } from '../layout/object-page/object-section.tsx'
import { useNavigation } from '../navigation/navigation-context.tsx'
import { SETTINGS_ANCHOR_ATTR } from '../settings/blocks/settings-anchor.ts'
import { AgentChannelRow } from './agent-channel-row.tsx'
import { ChannelConnectDialog } from './connect/channel-connect-dialog.tsx'

/** The section of an agent's page that lists its chat platforms. */
export function AgentChannelsSection({ agent }: { agent: Agent }) {
  const { t } = useT('settings')
  const channels = useMessagingChannels()
  const { queries, canManage, available, isAdmin } = channels
  const [isAdding, setAdding] = useState(false)
  const connections = channels.connections.filter(({ installation }) => installation.agent_id === agent.id)
  // Read from the query itself, so the notice does not depend on whether an expired installation
  // still counts as a connection. The result is undefined until the data has loaded.
  const hasExpiredWeixin = queries.weixin.data?.installations.some(
    ({ agent_id, status }) => agent_id === agent.id && status === 'expired',
  )
  // At least one platform must be manageable, available and not yet connected to this agent. If
  // Slack is the only one available and the agent already has it, there is nothing to add.
  const canAdd =
    !agent.archived_at &&
    CHANNEL_INTEGRATIONS.some(
      (key) => canManage(key, agent) && available(key) && !connections.some(({ channel }) => channel === key),
    )
  const failed = CHANNEL_INTEGRATIONS.filter((key) => queries[key].isError)
  // A failed check is reason enough to appear, even without connections. Otherwise its retry
  // button could not be reached.
  const isShown = connections.length > 0 || canAdd || failed.length > 0 || hasExpiredWeixin
  // Has to stay above the early return, because hooks may not be skipped between renders. The
  // conversion turns a possible undefined from the Weixin lookup into false.
  const ref = useScrolledToByLink(Boolean(isShown))
  if (!isShown) return null
  // Without connections, the body repeats the button for adding. If adding is not possible either,
  // just the expiry notice or the failed platforms remain.
  return (
    <div ref={ref} id="messaging-channels" {...{ [SETTINGS_ANCHOR_ATTR]: 'channels' }} className="scroll-mt-6">
      <ObjectSection
        title={t(($) => $.page.tabs.channels)}
        count={connections.length}
        action={
          canAdd && (
            <ObjectSectionAction icon={Plus} onClick={() => setAdding(true)}>
              {t(($) => $.channels.add)}
            </ObjectSectionAction>
          )
        }
      >
        <div className="flex flex-col items-start gap-3 [&>*]:w-full">
          {hasExpiredWeixin && (
            <p role="status" className="rounded-card bg-destructive-wash px-4 py-2.5 text-destructive">
              {t(($) => $.weixin.authorization_expired)}
            </p>
          )}
          {connections.length > 0 ? (
            <ObjectSectionCard>
              {connections.map((connection) => (
                <AgentChannelRow
                  key={connection.installation.id}
                  connection={connection}
                  canManage={canManage(connection.channel, agent)}
                  canForgetGroups={isAdmin}
                />
              ))}
            </ObjectSectionCard>
          ) : (
            canAdd && (
              <div>
                <Button variant="outline" onClick={() => setAdding(true)}>
                  <Plus />
                  {t(($) => $.channels.add)}
                </Button>
              </div>
            )
          )}
          {failed.map((key) => (
            <p key={key} role="alert" className="flex items-center gap-2 text-muted-foreground">
              {t(($) => $[key].section_title)} · {t(($) => $.integrations.status_unknown)}
              <Button size="xs" variant="outline" onClick={() => void queries[key].refetch()}>
                {t(($) => $.lark.install_retry)}
              </Button>
            </p>
          ))}
        </div>
      </ObjectSection>
      <ChannelConnectDialog agents={[agent]} fixedAgent={agent} open={isAdding} onOpenChange={setAdding} />
    </div>
  )
}

/** Scrolls to the section if the page was opened with a link to it from the settings. */
function useScrolledToByLink(isShown: boolean) {
  const ref = useRef<HTMLDivElement>(null)
  const { searchParams } = useNavigation()
  // `tab` counts only if `view` is absent, so an address with `view=skills&tab=channels` does not
  // scroll here.
  const view = searchParams.get('view') ?? searchParams.get('tab')
  // Turns true only once the section is rendered, which can be after its queries have loaded. That
  // change is what runs the effect again, now with an element in the ref.
  const isMeant = isShown && (view === 'channels' || view === 'integrations')
  useEffect(() => {
    const section = ref.current
    if (!isMeant || !section?.parentElement) return undefined
    // The sections above load later and move this one down. It is therefore scrolled into view again until the user
    // does something.
    const observer = new ResizeObserver(() => section.scrollIntoView({ block: 'start' }))
    // The parent is observed because its height changes when a section inside it grows. An
    // observer also reports soon after it starts, which causes the first scroll without a separate
    // call.
    observer.observe(section.parentElement)
    const listening = new AbortController()
    // Runs on the first input and again on cleanup. Both steps can be repeated without effect, so
    // the order of the two does not matter.
    const stop = () => {
      observer.disconnect()
      listening.abort()
    }
    // Capturing lets the listeners hear the input even if a handler further down stops it from
    // bubbling. A `scroll` event would not do, because the scrolling done above fires it as well.
    for (const event of ['wheel', 'pointerdown', 'keydown'])
      addEventListener(event, stop, { capture: true, passive: true, signal: listening.signal })
    return stop
  }, [isMeant])
  return ref
}
