/*
 * Introduces projects with a title, a description, a carousel of three drawn slides and, if
 * `onCreate` is given, a button to create a project. `ProjectsIntro` joins each slide's texts with
 * its art. The three art components take no props and draw made-up samples, but they borrow the
 * status and priority labels, icons and colours of the real views, so that the pictures follow
 * when those change.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { addDaysDateOnly, formatDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Calendar, Check, FolderKanban, Plus } from 'lucide-react'
import { PriorityIcon } from '../../issues/glyphs/priority-icon.tsx'
import { StatusIcon } from '../../issues/glyphs/status-icon.tsx'
import { FeatureIntroCarousel } from '../../layout/feature-intro/feature-intro-carousel.tsx'
import { FeatureIntro } from '../../layout/feature-intro/feature-intro.tsx'
import { IntroArtCard, IntroArtConnector, IntroArtTag } from '../../layout/feature-intro/intro-art.tsx'
import { useProjectPriorityLabels } from '../components/project-priority-config.ts'
import { PROJECT_STATUS_CONFIG, useProjectStatusLabels } from '../components/project-status-config.ts'

interface ProjectsIntroProps {
  /** Undefined for guests, who can't create projects. */
  onCreate: (() => void) | undefined
}

/** The projects page of a workspace that has no projects yet. */
export function ProjectsIntro({ onCreate }: ProjectsIntroProps) {
  const { t } = useT('projects')
  // The keys are the slide ids used below, and each id also finds its title and description under
  // `intro.slides`. A new slide therefore needs its art here, its id in the list of slides and its
  // texts in the translations.
  const art = { progress: <ProgressArt />, context: <ContextArt />, sidebar: <SidebarArt /> }
  // The column names reuse the `table` texts, as the filter menu does for its labels, so the same
  // words appear in both. Without `onCreate` the `action` is undefined and no button is drawn. The
  // order of the ids in `slides` is the order in which they are handed to the carousel.
  return (
    <FeatureIntro
      icon={FolderKanban}
      label={t(($) => $.page.title)}
      title={t(($) => $.intro.title)}
      description={t(($) => $.intro.description)}
      docs="projects"
      columns={[
        t(($) => $.table.name),
        t(($) => $.table.priority),
        t(($) => $.table.status),
        t(($) => $.table.progress),
        t(($) => $.table.lead),
        t(($) => $.table.issues),
      ]}
      action={
        onCreate && (
          <Button onClick={onCreate}>
            <Plus />
            {t(($) => $.page.new_project)}
          </Button>
        )
      }
    >
      <FeatureIntroCarousel
        label={t(($) => $.intro.title)}
        slides={(['progress', 'context', 'sidebar'] as const).map((id) => ({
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
 * Feeds both the width of the bar and the number in the caption below it, so that the two agree:
 * the bar is 62% wide and the text gets a `percent` of 62.
 */
const SAMPLE_PERCENT = 62

/** A mock avatar. Agents have a square one. */
const Sample = ({ initial, isAgent = false }: { initial: string; isAgent?: boolean }) => (
  <span
    className={cn(
      'grid size-4 flex-none place-items-center bg-muted text-[9px] text-muted-foreground',
      isAgent ? 'rounded-[28%]' : 'rounded-full',
    )}
  >
    {initial}
  </span>
)

/**
 * A mock project card with a status, a progress bar, a lead, a date and a priority. It has its own
 * markup, so a change to the look of the real `ProjectBoardCardContent` doesn't reach it and has
 * to be repeated here if the two should stay alike.
 */
function ProgressArt() {
  const { t } = useT('projects')
  // Needed for the sample date, which `addDaysDateOnly(21)` computes in each render instead of a
  // fixed string. The locale decides how its short month and its day are written.
  const locale = useLocale()
  // The colours come from the shared status config and the label from the matching hook, so the
  // mock badge uses the same source as other places that show this status.
  const { badgeBg, badgeText } = PROJECT_STATUS_CONFIG.in_progress
  const status = useProjectStatusLabels()['in_progress']
  const priority = useProjectPriorityLabels()['high']
  return (
    <div className="flex w-full flex-col gap-3 rounded-card border border-surface-border bg-surface p-4 shadow-surface">
      <div className="flex items-center gap-2 text-label">
        <span>🚀</span>
        <span className="truncate">{t(($) => $.intro.art.project_website)}</span>
        <span className={cn('ml-auto flex-none rounded-full px-2 py-0.5 text-micro', badgeBg, badgeText)}>
          {status}
        </span>
      </div>
      <div className="h-1.5 overflow-hidden rounded-full bg-muted">
        <div className="h-full rounded-full bg-foreground/60" style={{ width: `${SAMPLE_PERCENT}%` }} />
      </div>
      <span className="text-caption text-muted-foreground">
        {t(($) => $.intro.art.issue_count, { percent: SAMPLE_PERCENT })}
      </span>
      <div className="flex items-center gap-3 border-t border-border pt-3 text-caption text-muted-foreground">
        <span className="flex min-w-0 items-center gap-1.5">
          {t(($) => $.table.lead)}
          <Sample initial="M" />
          Mira
        </span>
        <span className="ml-auto flex flex-none items-center gap-1">
          <Calendar size={14} />
          {formatDateOnly(addDaysDateOnly(21), { month: 'short', day: 'numeric' }, locale)}
        </span>
        <span className="flex flex-none items-center gap-1">
          <PriorityIcon priority="high" />
          {priority}
        </span>
      </div>
    </div>
  )
}

/**
 * Reads from top to bottom: a card with context, a connector, an agent whose run has started, and
 * a line that confirms that the context was loaded. The names and the two tags are literals and
 * stay the same in every language, while the sentences are translated. The `[&>*]` classes restyle
 * the tags from outside: they remove the left margin and set a monospaced font.
 */
function ContextArt() {
  const { t } = useT('projects')
  return (
    <div className="flex w-full flex-col items-center">
      <div className="flex w-full flex-col gap-2 rounded-md border border-surface-border bg-surface p-3 shadow-surface">
        <span className="text-caption text-muted-foreground">{t(($) => $.intro.art.context_label)}</span>
        <p className="line-clamp-3 text-label font-normal">{t(($) => $.intro.art.context_body)}</p>
        <div className="flex gap-1.5 [&>*]:ml-0 [&>*]:font-mono">
          <IntroArtTag>acme/website</IntroArtTag>
          <IntroArtTag>acme/design</IntroArtTag>
        </div>
      </div>
      <IntroArtConnector />
      <IntroArtCard className="border-brand">
        <Sample initial="🦊" isAgent />
        Fern
        <IntroArtTag className="bg-brand-wash text-brand">{t(($) => $.intro.art.run_started)}</IntroArtTag>
      </IntroArtCard>
      <p className="mt-2 flex items-center gap-1.5 text-caption text-muted-foreground">
        <Check size={14} />
        {t(($) => $.intro.art.context_loaded)}
      </p>
    </div>
  )
}

/**
 * A mock of the sidebar's project list, in which the first project is unfolded to show its issues.
 * The plus sign is just an icon here, not a button.
 */
function SidebarArt() {
  const { t } = useT('projects')
  // The status is also the React key of an issue's row, so each status may occur just once in this
  // list.
  const issues = [
    { status: 'in_progress', name: t(($) => $.intro.art.issue_hero) },
    { status: 'in_review', name: t(($) => $.intro.art.issue_pricing) },
    { status: 'todo', name: t(($) => $.intro.art.issue_blog) },
  ]
  // The icon is also the React key, so two sample projects can't share one. `count` is a separate
  // literal and isn't derived from `issues`: the first project shows 8 but lists three issues, and
  // the others have an empty list and draw no rows below their name.
  const projects = [
    { icon: '🚀', name: t(($) => $.intro.art.project_website), count: 8, issues },
    { icon: '📱', name: t(($) => $.intro.art.project_mobile), count: 14, issues: [] },
    { icon: '🧭', name: t(($) => $.intro.art.project_onboarding), count: 5, issues: [] },
  ]
  return (
    <div className="w-60 rounded-card border border-surface-border bg-surface p-2 text-label font-normal shadow-surface">
      <div className="flex items-center justify-between px-2 py-1 text-caption font-medium text-muted-foreground">
        {t(($) => $.page.title)}
        <Plus size={14} />
      </div>
      {projects.map((project) => (
        <div key={project.icon}>
          <div className="flex h-7 items-center gap-2 px-2">
            <span>{project.icon}</span>
            <span className="truncate">{project.name}</span>
            <span className="ml-auto text-caption text-faint-foreground tabular-nums">{project.count}</span>
          </div>
          {project.issues.map(({ status, name }) => (
            <div key={status} className="flex h-6 items-center gap-2 pr-2 pl-6 text-caption text-muted-foreground">
              <StatusIcon status={status} className="size-3.5" />
              <span className="truncate">{name}</span>
            </div>
          ))}
        </div>
      ))}
    </div>
  )
}
