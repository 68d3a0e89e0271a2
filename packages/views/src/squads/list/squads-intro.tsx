/*
 * Draws what the squads page shows when there are no squads: an explanation, a button to create
 * one and a carousel of three illustrations. The illustrations are built from fixed sample actors
 * and issues, not from workspace data, so they look the same in every workspace. Those samples are
 * shared between the slides, which lets the same leader and workers reappear from one picture to
 * the next. Labels come from translations, partly the same ones that the real squad pages use.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ActorAvatar } from '@quorvel/ui/components/actor-avatar.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { formatAvatarEmoji } from '@quorvel/ui/lib/avatar.ts'
import { Crown, Plus, UserPlus, UsersRound } from 'lucide-react'
import type { ReactNode } from 'react'
import { StatusIcon } from '../../issues/glyphs/status-icon.tsx'
import { FeatureIntroCarousel } from '../../layout/feature-intro/feature-intro-carousel.tsx'
import { FeatureIntro } from '../../layout/feature-intro/feature-intro.tsx'
import { IntroArtCard, IntroArtConnector, IntroArtFork, IntroArtTag } from '../../layout/feature-intro/intro-art.tsx'

/**
 * These are keys of the table's translations, in the order in which the headings appear. The const
 * assertion keeps them literal, so that the lookup by key can be type-checked.
 */
const columns = ['name', 'leader', 'members', 'creator', 'created'] as const

/** The empty state of the squads page. */
export function SquadsIntro({ onCreate }: { onCreate: () => void }) {
  const { t } = useT('squads')
  // The keys double as slide ids and as translation keys under intro.slides. A new slide therefore
  // needs an entry here, one in the list of ids below and its translated title and description.
  const art = { route: <RouteArt />, roles: <RolesArt />, progress: <ProgressArt /> }
  return (
    <FeatureIntro
      icon={UsersRound}
      label={t(($) => $.page.title)}
      title={t(($) => $.intro.title)}
      description={t(($) => $.intro.description)}
      docs="squads"
      columns={columns.map((column) => t(($) => $.page.table[column]))}
      action={
        <Button onClick={onCreate}>
          <Plus />
          {t(($) => $.page.new_button)}
        </Button>
      }
    >
      <FeatureIntroCarousel
        label={t(($) => $.intro.title)}
        slides={(['route', 'roles', 'progress'] as const).map((id) => ({
          id,
          title: t(($) => $.intro.slides[id].title),
          description: t(($) => $.intro.slides[id].description),
          art: art[id],
        }))}
      />
    </FeatureIntro>
  )
}

/**
 * Stands for either an agent or a person, and the emoji alone tells which.
 */
interface SampleActor {
  name: string
  /** Undefined for a person. */
  emoji?: string
}

/**
 * The leader appears in all three illustrations, so a change here alters each of them.
 */
const leader: SampleActor = { name: 'Fern', emoji: '🦊' }
const builder: SampleActor = { name: 'Otis', emoji: '🦉' }
const tester: SampleActor = { name: 'Pico', emoji: '🐝' }
/**
 * Has no emoji and is thus drawn as a person with an initial, showing that a squad can mix people
 * and agents.
 */
const product: SampleActor = { name: 'Mira' }
/**
 * Used in both the first and the last illustration, so that the issue being delegated is seen
 * again as work in progress.
 */
const sampleIssue = 'QRV-118'

/**
 * The initial is the first character of the name, so a sample name must not be empty; the
 * assertion only silences the type check. Fern yields "F" and an emoji avatar marked as an agent,
 * while Mira yields "M" with no avatar image and no agent mark.
 */
const SampleAvatar = ({ actor: { name, emoji }, size = 'xs' }: { actor: SampleActor; size?: 'xs' | 'sm' }) => (
  <ActorAvatar
    name={name}
    initials={name[0]!}
    avatarUrl={emoji ? formatAvatarEmoji(emoji) : null}
    isAgent={emoji !== undefined}
    size={size}
  />
)

/**
 * Shared by the first two illustrations so that the leader is marked alike in both.
 */
function LeaderChip() {
  const { t } = useT('squads')
  return (
    <IntroArtTag className="ml-0 flex items-center gap-1 bg-warning-wash text-warning">
      <Crown size={10} />
      {t(($) => $.members_tab.leader_chip)}
    </IntroArtTag>
  )
}

/**
 * Shows one worker with a line of status text below the name. It does not derive the highlight
 * from the status, since that is an already translated text.
 */
function MemberStatusCard({
  member,
  status,
  highlighted,
}: {
  member: SampleActor
  status: string
  highlighted: boolean
}) {
  return (
    <IntroArtCard className="flex-col items-start gap-0.5">
      <span className="flex items-center gap-1.5">
        <SampleAvatar actor={member} />
        {member.name}
      </span>
      <span className={highlighted ? 'text-micro text-brand' : 'text-micro text-muted-foreground'}>{status}</span>
    </IntroArtCard>
  )
}

/**
 * Illustrates the path of an issue from top to bottom: it is assigned to the squad, its leader
 * takes it and delegates, and the fork leads to two members. The fork stands directly above a grid
 * of two columns, so the number of cards there should stay in step with it.
 */
function RouteArt() {
  const { t } = useT('squads')
  return (
    <div className="flex w-full flex-col">
      <IntroArtCard className="flex-col items-stretch gap-1">
        <span className="flex items-center gap-2">
          <StatusIcon status="todo" />
          <span className="font-normal text-muted-foreground">{sampleIssue}</span>
          <span className="truncate">{t(($) => $.intro.art.issue_dark_mode)}</span>
        </span>
        <span className="flex items-center gap-1.5 text-micro font-normal text-muted-foreground">
          {t(($) => $.intro.art.assignee)}
          <ActorAvatar name="F" initials="F" isSquad size="xs" />
          {t(($) => $.intro.art.squad_name)}
        </span>
      </IntroArtCard>
      <IntroArtConnector />
      <IntroArtCard>
        <SampleAvatar actor={leader} />
        {leader.name}
        <LeaderChip />
        <IntroArtTag>{t(($) => $.intro.art.delegating)}</IntroArtTag>
      </IntroArtCard>
      <IntroArtFork />
      <div className="grid grid-cols-2 gap-2">
        <MemberStatusCard member={builder} status={t(($) => $.members_tab.status_working)} highlighted />
        <MemberStatusCard member={tester} status={t(($) => $.members_tab.status_idle)} highlighted={false} />
      </div>
    </div>
  )
}

/**
 * Illustrates the squad's member list, with a mark beside each name that gives the role.
 */
function RolesArt() {
  const { t } = useT('squads')
  // A plain function that returns markup, not a component, so it may be called inline below. Only
  // the leader's row passes isFirst and gets the accent background.
  const rowOf = (actor: SampleActor, mark: ReactNode, isFirst = false) => (
    <span key={actor.name} className={`flex items-center gap-2 px-3 py-1.5 ${isFirst ? 'bg-accent' : ''}`}>
      <SampleAvatar actor={actor} size="sm" />
      {actor.name}
      {mark}
    </span>
  )
  // The 4 in the heading is written out and not counted, so it must change together with the rows
  // below.
  return (
    <IntroArtCard className="flex-col items-stretch gap-0 p-0">
      <span className="flex items-center gap-1.5 border-b px-3 py-2">
        {t(($) => $.members_tab.section_title)} · 4
        <span className="ml-auto flex items-center gap-1 text-micro text-muted-foreground">
          <UserPlus size={12} />
          {t(($) => $.members_tab.add_member_button)}
        </span>
      </span>
      {rowOf(leader, <LeaderChip />, true)}
      {rowOf(builder, <IntroArtTag>{t(($) => $.intro.art.role_frontend)}</IntroArtTag>)}
      {rowOf(tester, <IntroArtTag>{t(($) => $.intro.art.role_testing)}</IntroArtTag>)}
      {rowOf(product, <IntroArtTag>{t(($) => $.intro.art.role_product)}</IntroArtTag>)}
    </IntroArtCard>
  )
}

/**
 * Illustrates the squad's recent work as a list of issues, each with its status and the member
 * working on it.
 */
function ProgressArt() {
  const { t } = useT('squads')
  // Each entry has a different status to show the range of icons. The ids serve as React keys and
  // must stay distinct; the first is the issue from the routing illustration, held by the same
  // worker that is highlighted there.
  const issues = [
    { status: 'in_progress', id: sampleIssue, title: t(($) => $.intro.art.issue_dark_mode), worker: builder },
    { status: 'in_review', id: 'QRV-124', title: t(($) => $.intro.art.issue_board_columns), worker: tester },
    { status: 'todo', id: 'QRV-131', title: t(($) => $.intro.art.issue_inbox_gestures), worker: leader },
    { status: 'done', id: 'QRV-117', title: t(($) => $.intro.art.issue_paste_images), worker: builder },
  ]
  return (
    <IntroArtCard className="flex-col items-stretch gap-0 p-0">
      <span className="flex items-center gap-1.5 border-b px-3 py-2">
        <ActorAvatar name="F" initials="F" isSquad size="xs" />
        {t(($) => $.intro.art.squad_name)}
        <span className="font-normal text-muted-foreground">· {t(($) => $.detail.recent_work)}</span>
      </span>
      {issues.map(({ status, id, title, worker }) => (
        <span key={id} className="flex items-center gap-2 px-3 py-1.5 font-normal">
          <StatusIcon status={status} />
          <span className="text-micro text-muted-foreground">{id}</span>
          <span className="min-w-0 flex-1 truncate">{title}</span>
          <SampleAvatar actor={worker} />
        </span>
      ))}
    </IntroArtCard>
  )
}
