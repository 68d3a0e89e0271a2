/*
 * Shows what a workspace without skills sees: a description, a button to create the first skill,
 * and a carousel with three drawn examples. The examples are built from the same cards and icons
 * as the rest of the interface, but with fixed sample data and without any action. The create
 * button is the one live part defined here, and it passes the chosen method to `onCreate`. The
 * samples below are shared by the drawings, so a change to one can show up in several slides.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ActorAvatar } from '@quorvel/ui/components/actor-avatar.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { formatAvatarEmoji } from '@quorvel/ui/lib/avatar.ts'
import { Laptop, Lock, Plus, UsersRound } from 'lucide-react'
import { FeatureIntroCarousel } from '../../layout/feature-intro/feature-intro-carousel.tsx'
import { FeatureIntro } from '../../layout/feature-intro/feature-intro.tsx'
import { IntroArtCard, IntroArtConnector, IntroArtTag } from '../../layout/feature-intro/intro-art.tsx'
import { ROUTE_ICON_COMPONENTS } from '../../layout/route-icons.ts'
import { SkillIcon } from '../skill-icon.tsx'
import { SKILL_CREATE_METHODS, SkillCreateMenu, type SkillCreateMethod } from './skill-create-menu.tsx'

/** The empty state of the skills page. */
export function SkillsIntro({ onCreate }: { onCreate: (method: SkillCreateMethod) => void }) {
  const { t } = useT('skills')
  // Keyed by slide id. A new slide needs an entry here, its id in the `slides` list below, which
  // sets the order, and a title and description under `$.intro.slides`.
  const art = { methods: <MethodsArt />, assign: <AssignArt />, share: <ShareArt /> }
  // The column names come from the same `$.table` texts that the filter menu uses for its
  // sections. The create menu gets its own trigger, so the button here has a plus icon and the
  // menu aligns with its start.
  return (
    <FeatureIntro
      icon={ROUTE_ICON_COMPONENTS.BookOpenText}
      label={t(($) => $.page.title)}
      title={t(($) => $.intro.title)}
      description={t(($) => $.intro.description)}
      docs="skills"
      columns={(['name', 'used_by', 'source', 'created_by', 'updated'] as const).map((column) =>
        t(($) => $.table[column]),
      )}
      action={
        <SkillCreateMenu
          align="start"
          onCreate={onCreate}
          trigger={
            <Button>
              <Plus />
              {t(($) => $.page.new_skill)}
            </Button>
          }
        />
      }
    >
      <FeatureIntroCarousel
        label={t(($) => $.intro.title)}
        slides={(['methods', 'assign', 'share'] as const).map((id) => ({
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
 * `role` is a key in `$.intro.art`, not a text to show. `as const` keeps it a literal, so that the
 * lookup is checked. The names serve as React keys and must be unique.
 */
const sampleAgents = [
  { name: 'Otis', emoji: '🦉', role: 'role_reviewer' },
  { name: 'Fern', emoji: '🦊', role: 'role_fullstack' },
] as const
/**
 * The first name matters: `ShareArt` highlights it in the local list and repeats it as the skill
 * that was copied to the workspace. Reordering the names changes both places together.
 */
const sampleSkills = ['release-notes', 'slow-phones', 'tone'] as const
/**
 * Sample names of skills are written out here and not translated, unlike the texts around them.
 */
const sharedSkill = 'plain-words'

/**
 * The type of `agent` is taken from the samples, so just those entries fit. The emoji goes through
 * `formatAvatarEmoji`, because the avatar accepts it as an `avatarUrl`.
 */
const SampleAvatar = ({ agent, size }: { agent: (typeof sampleAgents)[number]; size: 'xs' | 'sm' }) => (
  <ActorAvatar name={agent.name} initials="" avatarUrl={formatAvatarEmoji(agent.emoji)} isAgent size={size} />
)

/**
 * Layout shared by the drawings that stack two cards with a connector between them. `min-w-0` lets
 * the column become narrower than its content, which the truncated text needs. Within
 * `SkillsIntro`, the `column` in the map is a table column and hides this one.
 */
const column = 'flex w-full min-w-0 flex-col'

/**
 * Draws the create menu from the real list of methods, so a new method appears here too. The
 * highlight goes by position: index 2 is 'local', after 'manual' at 0 and 'url' at 1. Reordering
 * the list moves the highlight to another method.
 */
function MethodsArt() {
  const { t } = useT('skills')
  return (
    <IntroArtCard className="min-w-0 flex-col items-stretch gap-0.5 p-1.5">
      {SKILL_CREATE_METHODS.map(({ method, icon: Icon }, index) => (
        <div key={method} className={`flex items-center gap-2 rounded-sm px-2 py-1 ${index === 2 ? 'bg-accent' : ''}`}>
          <Icon size={16} className="flex-none text-muted-foreground" />
          <div className="min-w-0">
            <div className="truncate">{t(($) => $.create.method[method].title)}</div>
            <div className="truncate text-micro font-normal text-muted-foreground">
              {t(($) => $.create.method[method].desc)}
            </div>
          </div>
        </div>
      ))}
    </IntroArtCard>
  )
}

/**
 * Shows one skill above the agents that use it. The last line looks like the button for adding an
 * agent, but it is a plain `span` without a handler.
 */
function AssignArt() {
  const { t } = useT('skills')
  return (
    <div className={column}>
      <IntroArtCard className="flex-wrap gap-y-0">
        <SkillIcon />
        <span className="font-mono">{sharedSkill}</span>
        <IntroArtTag>{t(($) => $.table.source_github)}</IntroArtTag>
        <span className="w-full truncate text-caption text-muted-foreground">
          {t(($) => $.intro.art.skill_summary)}
        </span>
      </IntroArtCard>
      <IntroArtConnector />
      <IntroArtCard className="flex-col items-stretch gap-1.5">
        <span className="text-caption text-muted-foreground">{t(($) => $.table.used_by)}</span>
        {sampleAgents.map((agent) => (
          <span key={agent.name} className="flex items-center gap-2">
            <SampleAvatar agent={agent} size="sm" />
            {agent.name}
            <IntroArtTag>{t(($) => $.intro.art[agent.role])}</IntroArtTag>
          </span>
        ))}
        <span className="flex items-center gap-2 text-muted-foreground">
          <Plus size={16} />
          {t(($) => $.intro.art.add_to_agent)}
        </span>
      </IntroArtCard>
    </div>
  )
}

/**
 * Shows private skills on a laptop above the copy that the workspace shares. Index 0 is
 * highlighted in the upper card, and `sampleSkills[0]` fills the lower one, so with the current
 * samples 'release-notes' is the skill that appears in both. The avatars of all sample agents
 * stand beside the text about who can use it.
 */
function ShareArt() {
  const { t } = useT('skills')
  return (
    <div className={column}>
      <IntroArtCard className="flex-col items-stretch gap-0.5">
        <span className="flex items-center gap-2 text-caption text-muted-foreground">
          <Laptop size={14} />
          {`MacBook · ${t(($) => $.intro.art.local_skills)}`}
        </span>
        {sampleSkills.map((name, index) => (
          <span
            key={name}
            className={`-mx-1.5 flex items-center gap-2 rounded-sm px-1.5 py-0.5 font-mono ${index === 0 ? 'bg-accent' : ''}`}
          >
            {name}
            <span className="ml-auto flex items-center gap-1 font-sans text-micro text-muted-foreground">
              <Lock size={12} />
              {t(($) => $.intro.art.private)}
            </span>
          </span>
        ))}
      </IntroArtCard>
      <IntroArtConnector label={t(($) => $.intro.art.copy_to_workspace)} />
      <IntroArtCard className="flex-wrap gap-y-0.5 border-input">
        <SkillIcon />
        <span className="font-mono">{sampleSkills[0]}</span>
        <IntroArtTag className="flex items-center gap-1">
          <UsersRound size={12} />
          {t(($) => $.intro.art.workspace_shared)}
        </IntroArtTag>
        <span className="flex w-full items-center gap-1.5 text-caption text-muted-foreground">
          {sampleAgents.map((agent) => (
            <SampleAvatar key={agent.name} agent={agent} size="xs" />
          ))}
          {t(($) => $.intro.art.all_agents)}
        </span>
      </IntroArtCard>
    </div>
  )
}
