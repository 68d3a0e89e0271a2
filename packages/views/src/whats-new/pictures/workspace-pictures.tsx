/*
 * Draws three still pictures of the app's own screens: a theme store, a project being dragged to a
 * folder, and a project's overview. The labels come from translations, while names and numbers
 * come from the constants in `samples.ts`, so the pictures follow the user's language but show no
 * real data. Nothing in this markup handles a click: the tabs, the search field and the install
 * buttons are plain spans. The points of the chart are computed once, when the module loads,
 * because their inputs are constants.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Check, ChevronDown, Folder, FolderKanban, FolderOpen, Plus, Search } from 'lucide-react'
import type { ReactNode } from 'react'
import { FolderTreeRow, Menu, Surface, TextLine, ThemeThumb } from './pieces.tsx'
import { FOLDER_SAMPLE, PROJECT_SCOPE, PROJECT_TREND, SAMPLE, THEME_SAMPLES } from './samples.ts'

/**
 * `inUse` decides three things together for each sample: the success colour or a border, the check
 * mark, and the label. The theme's name is the React key, so two samples must not share a name.
 */
export function ThemesArt() {
  const { t } = useT('settings')
  return (
    <Surface className="top-4 left-5 h-60 w-[420px] p-2.5">
      <div className="mb-2 flex items-center gap-2">
        <span className="text-label font-medium">{t(($) => $.appearance.store.title)}</span>
        <Badge variant="secondary">{t(($) => $.appearance.import.beta)}</Badge>
        <span className="ml-auto flex h-6 w-40 items-center gap-1.5 rounded-[6px] border px-2 text-muted-foreground">
          <Search size={13} />
          <span className="truncate">{t(($) => $.appearance.store.search)}</span>
        </span>
      </div>
      <div className="grid grid-cols-3 gap-3">
        {THEME_SAMPLES.map((theme) => (
          <div key={theme.name} className="flex min-w-0 flex-col gap-1">
            <ThemeThumb theme={theme} />
            <span className="flex items-baseline gap-1">
              <span className="truncate font-medium">{theme.name}</span>
              <span className="text-micro text-muted-foreground">{theme.version}</span>
            </span>
            <span className="truncate text-micro text-muted-foreground">
              {t(($) => $.appearance.store.by, { author: SAMPLE.author })}
            </span>
            <span
              className={cn(
                'flex h-6 w-fit max-w-full items-center gap-1 rounded-[6px] px-2',
                theme.inUse ? 'text-success' : 'border',
              )}
            >
              {theme.inUse && <Check size={12} className="flex-none" />}
              <span className="truncate">
                {theme.inUse ? t(($) => $.appearance.store.in_use) : t(($) => $.appearance.store.install)}
              </span>
            </span>
          </div>
        ))}
      </div>
    </Surface>
  )
}

/**
 * The menu comes after the surface so that it is painted on top, as the row under the pointer
 * would be. With Tailwind's default spacing the surface spans 2rem to 18rem across, and the menu
 * starts at 11rem and is 10rem wide, so it sticks out 3rem on the right. The ringed row marks the
 * folder that would receive the project.
 */
export function ProjectFoldersArt() {
  const { t } = useT('layout')
  return (
    <>
      <Surface className="top-5 left-8 h-60 w-64 p-1.5">
        <div className="flex h-7 items-center gap-1 px-2 font-medium">
          {t(($) => $.nav.projects)}
          <ChevronDown size={12} className="text-muted-foreground" />
          <Plus size={14} className="ml-auto text-muted-foreground" />
        </div>
        <FolderTreeRow icon={FolderOpen} label={FOLDER_SAMPLE.open} />
        <div className="ml-4 border-l pl-2">
          <FolderTreeRow icon={FolderKanban} label={SAMPLE.webApp} />
          <FolderTreeRow icon={FolderKanban} label={SAMPLE.desktopApp} />
        </div>
        <FolderTreeRow
          icon={Folder}
          label={FOLDER_SAMPLE.target}
          className="bg-brand-wash ring-1 ring-brand ring-inset"
        />
      </Surface>
      <Menu className="top-27 left-44 w-40 -rotate-3">
        <FolderTreeRow icon={FolderKanban} label={FOLDER_SAMPLE.dragged} />
      </Menu>
    </>
  )
}

/**
 * The negative margin lets the tab's underline cover the border of the row below it. Tabs that
 * aren't selected keep a transparent border of the same width, so all labels stay on one line.
 */
const Tab = ({ selected, children }: { selected?: boolean; children: ReactNode }) => (
  <span
    className={cn(
      '-mb-px flex h-8 items-center gap-1 border-b-2 whitespace-nowrap',
      selected ? 'border-foreground font-medium' : 'border-transparent text-muted-foreground',
    )}
  >
    {children}
  </span>
)

/**
 * Height of the chart in view box units. It equals the 32 pixels of `h-8` at the default font
 * size, so a unit is then one pixel high; change both together.
 */
const CHART_HEIGHT = 32

/**
 * Spreads the values evenly over x = 0 to 100 and flips y, because SVG counts downwards. A value
 * of 0 gives y = 32, half the scope gives 32 - 15 = 17, and the full scope gives 2, which leaves
 * room for the stroke at the top. At least two values are needed, as a single one would divide 0
 * by 0.
 */
const trendLine = PROJECT_TREND.map((value, index) => {
  const x = (index / (PROJECT_TREND.length - 1)) * 100
  return `${x},${CHART_HEIGHT - (value / PROJECT_SCOPE) * 30}`
}).join(' ')

/**
 * The chart is stretched to the column's width without keeping its proportions, so the line needs
 * `non-scaling-stroke` to stay equally thick in flat and steep parts.
 */
export function ProjectOverviewArt() {
  const { t } = useT('projects')
  // The trend's last value is also the completed count, so the summary, the bar and the end of the
  // line agree. The assertion relies on a trend that isn't empty.
  const completed = PROJECT_TREND.at(-1)!
  // Turns a count into its part of the bar: with a scope of 20, a count of 2 is 10% wide. The
  // counts shown side by side must not add up to more than the scope.
  const share = (count: number) => ({ width: `${(count / PROJECT_SCOPE) * 100}%` })
  return (
    <Surface className="top-6 left-6 h-60 w-[420px]">
      <div className="flex gap-4 border-b px-4">
        <Tab selected>{t(($) => $.detail.tab_overview)}</Tab>
        <Tab>
          {t(($) => $.detail.tab_issues)}
          <span className="tabular-nums">{PROJECT_SCOPE}</span>
        </Tab>
        <Tab>{t(($) => $.detail.tab_activity)}</Tab>
      </div>
      <div className="flex gap-5 p-4">
        <div className="flex flex-col">
          <TextLine words={[30, 18, 42]} />
          <TextLine words={[22, 36, 14]} />
          <TextLine words={[40, 20]} />
        </div>
        <div className="flex w-44 flex-col gap-2">
          <span className="font-medium">{t(($) => $.detail.section_progress)}</span>
          <span className="truncate text-muted-foreground">
            {t(($) => $.detail.progress_panel.summary, { count: PROJECT_SCOPE, completed })}
          </span>
          <span className="flex h-1.5 overflow-hidden rounded-full bg-muted">
            <span className="bg-info" style={share(completed)} />
            <span className="bg-warning" style={share(2)} />
          </span>
          <svg viewBox={`0 0 100 ${CHART_HEIGHT}`} preserveAspectRatio="none" className="h-8 w-full overflow-visible">
            <polyline
              points={trendLine}
              fill="none"
              stroke="var(--info)"
              strokeWidth={2}
              strokeLinejoin="round"
              vectorEffect="non-scaling-stroke"
            />
          </svg>
        </div>
      </div>
    </Surface>
  )
}
