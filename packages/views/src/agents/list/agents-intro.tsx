/*
 * Introduces agents to a workspace that has none, with a button to create one, a checklist and a
 * carousel of three slides. Each slide pairs translated text with a small picture that is built
 * from interface components instead of an image file, so it follows the theme and the language.
 * The pictures take no props and draw on sample data defined in this module. Two of them share a
 * sample agent, so that the one highlighted in the picker is also the one that delivers the work.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ActorAvatar } from '@quorvel/ui/components/actor-avatar.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { formatAvatarEmoji } from '@quorvel/ui/lib/avatar.ts'
import { Bot, ChevronRight, GitPullRequest, Laptop, Plus, Search } from 'lucide-react'
import type { ReactNode } from 'react'
import { StatusIcon } from '../../issues/glyphs/status-icon.tsx'
import { FeatureIntroCarousel } from '../../layout/feature-intro/feature-intro-carousel.tsx'
import { FeatureIntro } from '../../layout/feature-intro/feature-intro.tsx'
import { IntroArtCard, IntroArtTag } from '../../layout/feature-intro/intro-art.tsx'
import { ProviderLogo } from '../../runtimes/components/provider-logo.tsx'

interface AgentsIntroProps {
  onCreate: () => void
  /** The list of steps that are needed before an agent can work. */
  checklist: ReactNode
}

/**
 * Each value is a key under `columns` in the translations, and the titles appear in this order.
 */
const columns = ['agent', 'status', 'owner', 'runtime', 'model', 'last_active'] as const

/** Shown instead of the list if the workspace has no agents. */
export function AgentsIntro({ onCreate, checklist }: AgentsIntroProps) {
  const { t } = useT('agents')
  // Keyed by the ID of the slide. The same ID selects the title and description, so a new slide
  // needs an entry here, one in the list of IDs below and texts under `intro.slides`.
  const art = { describe: <DescribeArt />, assign: <AssignArt />, deliver: <DeliverArt /> }
  return (
    <FeatureIntro
      icon={Bot}
      label={t(($) => $.page.title)}
      title={t(($) => $.intro.title)}
      description={t(($) => $.intro.description)}
      docs="agents"
      columns={columns.map((column) => t(($) => $.columns[column]))}
      action={
        <Button onClick={onCreate}>
          <Plus />
          {t(($) => $.page.new_agent)}
        </Button>
      }
      footer={checklist}
    >
      <FeatureIntroCarousel
        label={t(($) => $.intro.title)}
        slides={(['describe', 'assign', 'deliver'] as const).map((id) => ({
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
 * The samples' names are shown as they are in every language. This agent comes first in the sample
 * picker, where it is highlighted, and is the author of the comment in `DeliverArt`.
 */
const otis = { name: 'Otis', emoji: '🦉' }
const fern = { name: 'Fern', emoji: '🦊' }
/**
 * Spread onto `ActorAvatar`, so the properties have to be named like its props.
 */
const member = { name: 'Mira', initials: 'MH' }

/**
 * Both sample agents fit the type `typeof otis`, because they have the same shape. The emoji goes
 * through `formatAvatarEmoji`, as the avatar takes its picture from `avatarUrl`.
 */
const SampleAgent = ({ agent }: { agent: typeof otis }) => (
  <ActorAvatar name={agent.name} initials="" avatarUrl={formatAvatarEmoji(agent.emoji)} isAgent size="xs" />
)

/**
 * Depicts the form for describing a new agent. The prompt is a plain paragraph, and the thin
 * coloured bar after it imitates a text cursor, so there is no field that could take the focus or
 * any input. The heading is borrowed from the texts of the creation studio instead of having a
 * copy of its own.
 */
function DescribeArt() {
  const { t } = useT('agents')
  // Shared by the three tags. With `ml-0`, only the gap of the row sets their distance.
  const tag = 'ml-0 flex items-center gap-1'
  return (
    <IntroArtCard className="flex-col items-stretch gap-2.5 p-3">
      <p className="text-center text-title-sm">{t(($) => $.creation_studio.builder.empty_title)}</p>
      <p className="min-h-14 rounded-md border border-input px-2.5 py-2 font-normal">
        {t(($) => $.intro.art.prompt)}
        <span className="ml-px inline-block h-3.5 w-px translate-y-0.5 bg-brand" />
      </p>
      <div className="flex gap-1.5">
        <IntroArtTag className={tag}>
          <Laptop size={12} />
          atelier
        </IntroArtTag>
        <IntroArtTag className={tag}>
          <ProviderLogo provider="claude" className="size-3" />
          Claude Code
        </IntroArtTag>
        <IntroArtTag className={tag}>opus</IntroArtTag>
      </div>
    </IntroArtCard>
  )
}

/**
 * Shared by the headings of both groups in the sample picker, agents and members, so that they
 * look alike.
 */
const captionClass = 'px-2 pt-1.5 pb-0.5 text-micro text-muted-foreground'
/**
 * Used for agents and members alike, so that their avatars and names line up.
 */
const entryClass = 'flex items-center gap-2 rounded-sm px-2 py-1 font-normal'

/**
 * Depicts an issue with the assignee picker open on top of it. The negative top margin makes the
 * second card overlap the first, and `self-end` moves it to the right at three quarters of the
 * width. The first agent has the accent background, as an entry does when it is about to be
 * chosen. Labels come from the translations for issues and runtimes, so they need no copies among
 * the agents' texts.
 */
function AssignArt() {
  const { t } = useT('agents')
  const { t: ofIssues } = useT('issues')
  const { t: ofRuntimes } = useT('runtimes')
  return (
    <div className="flex w-full flex-col">
      <IntroArtCard>
        <StatusIcon status="todo" />
        <span className="font-normal text-muted-foreground tabular-nums">QRV-128</span>
        <span className="truncate">{t(($) => $.intro.art.issue_title)}</span>
      </IntroArtCard>
      <IntroArtCard className="-mt-1.5 w-3/4 flex-col items-stretch gap-0 self-end p-1">
        <div className="flex items-center gap-2 border-b px-2 py-1 font-normal text-muted-foreground">
          <Search size={14} />
          <span className="truncate">{ofIssues(($) => $.pickers.assignee.search_placeholder)}</span>
        </div>
        <p className={captionClass}>{ofIssues(($) => $.pickers.assignee.agents_group)}</p>
        {[otis, fern].map((agent, index) => (
          <div key={agent.name} className={`${entryClass} ${index === 0 ? 'bg-accent' : ''}`}>
            <SampleAgent agent={agent} />
            {agent.name}
            <span className="ml-auto flex items-center gap-1 text-micro text-muted-foreground">
              <span className="size-1.5 rounded-full bg-success" />
              {ofRuntimes(($) => $.health.online.label)}
            </span>
          </div>
        ))}
        <p className={captionClass}>{ofIssues(($) => $.pickers.assignee.members_group)}</p>
        <div className={entryClass}>
          <ActorAvatar {...member} size="xs" />
          {member.name}
        </div>
      </IntroArtCard>
    </div>
  )
}

/**
 * Depicts the result of the work: a comment by the agent, a pull request that is ready to merge
 * and the steps that led there. The file name and the command are written out in the code, because
 * they read the same in every language.
 */
function DeliverArt() {
  const { t } = useT('agents')
  const { t: ofCommon } = useT('common')
  const { t: ofIssues } = useT('issues')
  // Shared by the two steps, which are set in a monospaced font because they show a file name and
  // a command.
  const stepClass = 'flex items-center gap-1 truncate font-mono text-micro font-normal text-muted-foreground'
  return (
    <IntroArtCard className="flex-col items-stretch gap-2 p-3">
      <div className="flex items-center gap-2">
        <SampleAgent agent={otis} />
        {otis.name}
        <span className="font-normal text-muted-foreground">· {ofCommon(($) => $.time.just_now)}</span>
      </div>
      <p className="font-normal">{t(($) => $.intro.art.comment)}</p>
      <div className="flex items-center gap-1.5 rounded-sm border px-2 py-1 font-normal">
        <GitPullRequest size={14} className="flex-none" />
        <span className="truncate">{t(($) => $.intro.art.pull_request_title)}</span>
        <span className="ml-auto flex-none text-micro text-success">
          {ofIssues(($) => $.detail.pull_request_merge_ready)}
        </span>
      </div>
      <div>
        <p className={stepClass}>
          <ChevronRight size={12} />
          {t(($) => $.intro.art.step_read, { file: 'export-csv.ts' })}
        </p>
        <p className={stepClass}>
          <ChevronRight size={12} />
          npm test export
        </p>
      </div>
    </IntroArtCard>
  )
}
