/*
 * Renders a translated sentence about an issue's creation with live components in place of the
 * names and the date. The translation is filled with marker strings, then split at them, and each
 * marker is swapped for its component, so that every language can choose its own word order.
 * `ActorName` adds a hover card that matches the actor's type, and the date shows the exact times
 * in a tooltip.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Tooltip, TooltipContent, TooltipTrigger } from '@quorvel/ui/components/tooltip.tsx'
import { Fragment, type ReactNode } from 'react'
import { AgentAvatarHoverCard } from '../../agents/components/agent-avatar-hover-card.tsx'
import { MemberAvatarHoverCard } from '../../members/member-avatar-hover-card.tsx'
import { SquadAvatarHoverCard } from '../../squads/components/squad-avatar-hover-card.tsx'
import { useExactTime } from '../deliverables/use-exact-time.ts'

/** Footer of the sidebar: who created the issue, on whose behalf, and when. */
export function IssueSidebarFooter({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const { creator_type: type, creator_id: id } = issue
  // Both parts are needed to resolve a name, so without either one the footer is left out.
  if (!type || !id) return null
  // Only an issue created by an agent can name a requester. For other creators the field is
  // ignored.
  const requesterId = type === 'agent' ? issue.requester_id : null
  // `MARKS` is declared further down, which works because the component runs only after the module
  // has been evaluated.
  const [creator, requester, date] = MARKS
  const sentence = requesterId
    ? t(($) => $.detail.footer.created_for, { creator, requester, date })
    : t(($) => $.detail.footer.created, { creator, date })
  // The split pattern has a capturing group, so the markers stay in the result. A sentence of the
  // form "[creator] made this on [date]" gives an empty string, the creator marker, " made this on
  // ", the date marker and an empty string. Markers are replaced from this table, and other pieces
  // remain text. The requester entry with its empty ID is rendered only if the sentence contains
  // that marker.
  const parts: Record<string, ReactNode> = {
    [creator]: <ActorName type={type} id={id} />,
    [requester]: <ActorName type="member" id={requesterId ?? ''} />,
    [date]: <CreationDate issue={issue} />,
  }
  return (
    <p className="px-5 text-caption wrap-anywhere text-faint-foreground [&_[data-slot=hover-card-trigger]]:align-baseline">
      {sentence.split(new RegExp(`(${MARKS.join('|')})`)).map((part, at) => (
        <Fragment key={at}>{parts[part] ?? part}</Fragment>
      ))}
    </p>
  )
}

/**
 * Placeholders for the translated sentence, which is split at them to insert the components. The invisible characters
 * can't occur in a translation.
 */
const MARKS = ['\u2063creator\u2063', '\u2063requester\u2063', '\u2063date\u2063'] as const

/**
 * The visible date uses the viewer's locale and time zone, so it can differ by a day from the date
 * in `created_at`. It has no year.
 */
function CreationDate({ issue }: { issue: Issue }) {
  const locale = useLocale()
  const timeZone = useViewingTimezone()
  return (
    <Tooltip>
      {/* Focusable, so that the exact times can be read by keyboard. */}
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex */}
      <TooltipTrigger render={<time tabIndex={0} dateTime={issue.created_at} className="rounded-xs" />}>
        {new Date(issue.created_at).toLocaleString(locale, { timeZone, month: 'short', day: 'numeric' })}
      </TooltipTrigger>
      <TooltipContent className="flex-col items-start gap-0">
        <ExactTimes issue={issue} />
      </TooltipContent>
    </Tooltip>
  )
}

function ExactTimes({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const exact = useExactTime()
  return (
    <>
      <span>{t(($) => $.detail.footer.created_at, { time: exact(issue.created_at) })}</span>
      <span className="opacity-70">{t(($) => $.detail.footer.updated_at, { time: exact(issue.updated_at) })}</span>
    </>
  )
}

/** Name of a person or agent, with a hover card. */
export function ActorName({ type, id }: { type: ActorType; id: string }) {
  const name = useActorName().getActorName(type, id)
  const text = <span className="text-muted-foreground hover:text-foreground">{name}</span>
  if (type === 'agent') return <AgentAvatarHoverCard agentId={id}>{text}</AgentAvatarHoverCard>
  if (type === 'member') return <MemberAvatarHoverCard userId={id}>{text}</MemberAvatarHoverCard>
  if (type === 'squad') return <SquadAvatarHoverCard squadId={id}>{text}</SquadAvatarHoverCard>
  // Other actor types have no card here and get the bare name, without the hover style.
  return name
}
