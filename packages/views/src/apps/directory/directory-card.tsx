import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import type { DirectoryApp } from '@quorvel/core/connected-apps/app-directory.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { AgentAvatarStack } from '../../runs/activity/agent-avatar-stack.tsx'
import { AppStatusLabel } from '../accounts/account-parts.tsx'
import { AppCard } from './app-card.tsx'
import { useAppCategoryLabel } from './categories.ts'

export interface DirectoryHandlers {
  onConnect: (app: DirectoryApp, scope: AppScope) => void
  /** Sends a request for a team account to the admins. */
  onAsk: (app: DirectoryApp) => void
  onWithdraw: (app: DirectoryApp) => void
  /** The slug of the app whose request is being sent or withdrawn. */
  asking: string | undefined
}

interface SetUpCardProps {
  app: DirectoryApp
  /** What to show under the name: the category, or how the app is connected. */
  detail?: 'category' | 'connect'
  namePending?: boolean
}

interface DirectoryCardProps extends SetUpCardProps {
  handlers: DirectoryHandlers
}

/** The card of an app that is in use or requested. It shows the next action, or else the agents that use the app. */
export function DirectoryCard({ app, handlers, detail, namePending = false }: DirectoryCardProps) {
  const { t } = useT('settings')
  const paths = useWorkspacePaths()
  const { getAgentName } = useActorName()
  const { slug, name, entry, scopes, status, request, action } = app
  if (!app.inUse && !request) return <SetUpCard {...{ app, detail, namePending }} />

  const scopeLine =
    scopes.length > 1
      ? t(($) => $.connected_apps.hub.scope_both)
      : scopes[0] === 'team'
        ? t(($) => $.connected_apps.hub.scope_team)
        : t(($) => $.connected_apps.hub.scope_personal)
  const askedLine =
    request &&
    status === 'requested' &&
    t(($) => $.connected_apps.hub.members_asked, { count: request.requested_by.length })
  const isUsed = app.agentIds.length > 0
  const agentIds = isUsed ? app.agentIds : (request?.agent_ids ?? [])
  const agents = agentIds.map(getAgentName).join(', ')
  const usage = isUsed
    ? t(($) => $.connected_apps.hub.used_by, { agents })
    : t(($) => $.connected_apps.hub.wanted_by, { agents })
  return (
    <AppCard
      {...{ slug, name, namePending }}
      logo={entry?.logo}
      href={paths.appDetail(slug)}
      meta={status ? <AppStatusLabel status={status} detail={askedLine || scopeLine} /> : scopeLine}
      action={
        action && action.kind !== 'set_up' ? (
          <DirectoryAction app={app} handlers={handlers} />
        ) : (
          agentIds.length > 0 && (
            <TooltipHint label={usage}>
              {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard reaches its tooltip */}
              <span role="img" aria-label={usage} tabIndex={0} className="flex rounded-xs">
                <AgentAvatarStack agentIds={agentIds} />
              </span>
            </TooltipHint>
          )
        )
      }
    />
  )
}

export function SetUpCard({ app, detail = 'category', namePending = false }: SetUpCardProps) {
  const { t } = useT('settings')
  const paths = useWorkspacePaths()
  const { slug, name, entry } = app
  const category = useAppCategoryLabel().entry(entry)
  const connect =
    entry?.connect_method === 'key'
      ? t(($) => $.connected_apps.hub.connect_key)
      : entry?.connect_method === 'oauth'
        ? t(($) => $.connected_apps.hub.connect_oauth)
        : undefined
  const line = detail === 'connect' ? connect || category : category || connect
  return (
    <AppCard
      {...{ slug, name, namePending }}
      logo={entry?.logo}
      href={paths.appDetail(slug)}
      meta={line && <span className="truncate">{line}</span>}
    />
  )
}

export function DirectoryAction({ app, handlers }: { app: DirectoryApp; handlers: DirectoryHandlers }) {
  const { t } = useT('settings')
  const { onConnect, onAsk, onWithdraw, asking } = handlers
  const { action } = app
  const isBusy = asking === app.slug
  const isHeld = asking !== undefined && !isBusy
  switch (action?.kind) {
    case 'connect':
      return (
        <Button
          size="xs"
          variant={action.reconnect ? 'default' : 'outline'}
          onClick={() => onConnect(app, action.scope)}
        >
          {action.reconnect ? t(($) => $.connected_apps.hub.reconnect) : t(($) => $.connected_apps.hub.connect)}
        </Button>
      )
    case 'withdraw':
      return (
        <Button size="xs" variant="ghost" loading={isBusy} disabled={isHeld} onClick={() => onWithdraw(app)}>
          {t(($) => $.connected_apps.account_row.withdraw)}
        </Button>
      )
    case 'ask_admin':
      return (
        <Button size="xs" variant="outline" loading={isBusy} disabled={isHeld} onClick={() => onAsk(app)}>
          {t(($) => $.connected_apps.hub.ask_admin)}
        </Button>
      )
    default:
      return null
  }
}
