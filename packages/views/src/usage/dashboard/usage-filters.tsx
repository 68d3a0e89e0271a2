import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { STANDALONE_SQUAD } from '@quorvel/core/usage/dashboard-queries.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Bot, Calendar, ChevronDown, SquareKanban, UsersRound } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { ALL_PROJECTS, ALL_SQUADS, TIME_RANGES, type TimeRange } from './usage-scope.ts'

interface FilterMenuProps {
  label: string
  /** The button's content: an icon and a text. */
  shown: ReactNode
  value: string
  onChange: (value: string | null | undefined) => void
  children: ReactNode
}

/** A button that shows the current value and opens a menu to change it. */
const FilterMenu = ({ label, shown, value, onChange, children }: FilterMenuProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger render={<Button variant="ghost" size="sm" aria-label={label} className="max-w-60 min-w-0" />}>
      {shown}
      <ChevronDown />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end" className="max-h-96 max-w-72 min-w-48 overflow-y-auto">
      <DropdownMenuRadioGroup value={value} onValueChange={onChange}>
        {children}
      </DropdownMenuRadioGroup>
    </DropdownMenuContent>
  </DropdownMenu>
)

export interface TimeRangeFilterProps {
  days: number
  onChange: (days: number) => void
  ranges?: readonly TimeRange[]
}

export function TimeRangeFilter({ days, onChange, ranges = TIME_RANGES }: TimeRangeFilterProps) {
  const { t } = useT('usage')
  const current = ranges.find((range) => range.days === days) ?? TIME_RANGES[2]
  return (
    <FilterMenu
      label={t(($) => $.filter.period_label)}
      shown={
        <>
          <Calendar />
          <span className="tabular-nums">{current?.label}</span>
        </>
      }
      value={String(days)}
      onChange={(value) => value && onChange(Number(value))}
    >
      {ranges.map((range) => (
        <DropdownMenuRadioItem key={range.days} value={String(range.days)}>
          {range.label}
        </DropdownMenuRadioItem>
      ))}
    </FilterMenu>
  )
}

const ProjectOption = ({ project }: { project: Pick<Project, 'icon' | 'title'> }) => (
  <>
    <ProjectIcon project={project} size="sm" />
    <span className="truncate">{project.title}</span>
  </>
)

export interface ProjectFilterProps {
  projects: readonly Pick<Project, 'id' | 'title' | 'icon'>[]
  projectValue: string
  onProjectChange: (value: string) => void
}

export function ProjectFilter({ projects, projectValue, onProjectChange }: ProjectFilterProps) {
  const { t } = useT('usage')
  const selected = projects.find(({ id }) => id === projectValue)
  const all = (
    <>
      <SquareKanban />
      <span className="truncate">{t(($) => $.filter.all_projects)}</span>
    </>
  )
  return (
    <FilterMenu
      label={t(($) => $.filter.project_label)}
      shown={selected ? <ProjectOption project={selected} /> : all}
      value={projectValue}
      onChange={(value) => onProjectChange(value || ALL_PROJECTS)}
    >
      <DropdownMenuRadioItem value={ALL_PROJECTS}>{all}</DropdownMenuRadioItem>
      {projects.map((project) => (
        <DropdownMenuRadioItem key={project.id} value={project.id} label={project.title}>
          <ProjectOption project={project} />
        </DropdownMenuRadioItem>
      ))}
    </FilterMenu>
  )
}

type SquadChoice = Pick<Squad, 'id' | 'name' | 'avatar_url' | 'archived_at'>

const SquadOption = ({ squad: { id, name, avatar_url } }: { squad: SquadChoice }) => (
  <>
    <ActorMark actorType="squad" actorId={id} name={name} avatarUrl={avatar_url ?? null} size="xs" />
    <span className="truncate">{name}</span>
  </>
)

export interface SquadFilterProps {
  squads: readonly SquadChoice[]
  squadValue: string
  onSquadChange: (value: string) => void
}

/** Filters the page by a squad, or by runs without a squad. */
export function SquadFilter({ squads, squadValue, onSquadChange }: SquadFilterProps) {
  const { t } = useT('usage')
  const live = squads.filter(({ archived_at }) => !archived_at)
  const isStandalone = squadValue === STANDALONE_SQUAD
  // An archived squad isn't offered any more, but its name is still needed if it is selected.
  const selected = squads.find(({ id }) => id === squadValue)
  const all = (
    <>
      <UsersRound />
      <span className="truncate">{t(($) => $.filter.all_attribution)}</span>
    </>
  )
  const standalone = (
    <>
      <Bot />
      <span className="truncate">{t(($) => $.filter.standalone_only)}</span>
    </>
  )
  return (
    <FilterMenu
      label={t(($) => $.filter.attribution_label)}
      shown={selected ? <SquadOption squad={selected} /> : isStandalone ? standalone : all}
      value={selected?.id ?? (isStandalone ? STANDALONE_SQUAD : ALL_SQUADS)}
      onChange={(value) => onSquadChange(value || ALL_SQUADS)}
    >
      <DropdownMenuRadioItem value={ALL_SQUADS}>{all}</DropdownMenuRadioItem>
      <DropdownMenuRadioItem value={STANDALONE_SQUAD}>{standalone}</DropdownMenuRadioItem>
      {live.length > 0 && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuGroup>
            <DropdownMenuLabel>{t(($) => $.filter.squads_group)}</DropdownMenuLabel>
            {live.map((squad) => (
              <DropdownMenuRadioItem key={squad.id} value={squad.id} label={squad.name}>
                <SquadOption squad={squad} />
              </DropdownMenuRadioItem>
            ))}
          </DropdownMenuGroup>
        </>
      )}
    </FilterMenu>
  )
}
