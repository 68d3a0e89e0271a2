import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Project } from '@quorvel/core/types/project.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { Info } from 'lucide-react'
import { useState } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'

const USAGE_STACK_SIZE = 3
const USAGE_FILTER_MIN = 8

interface WorkflowUsageProps {
  name: string
  projects: readonly Project[]
  isDefault: boolean
}

/** Shows which projects use a workflow. */
export function WorkflowUsage({ name, projects, isDefault }: WorkflowUsageProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(false)
  const count = projects.length
  if (count === 0)
    return (
      <span className="ml-auto flex-none text-caption text-faint-foreground">
        {isDefault ? t(($) => $.workflows.settings.usage_default_none) : t(($) => $.workflows.settings.no_projects)}
      </span>
    )
  const latest = projects.toSorted(({ updated_at: one = '' }, { updated_at: other = '' }) =>
    one === other ? 0 : one < other ? 1 : -1,
  )
  const summary = isDefault
    ? t(($) => $.workflows.settings.usage_default, { count })
    : count === 1
      ? latest[0]!.title
      : t(($) => $.workflows.settings.projects, { count })
  return (
    <Popover open={open} onOpenChange={setOpen}>
      {/* Rendered above the row's link, so that it receives its own clicks. */}
      <PopoverTrigger className="relative z-1 ml-auto flex max-w-[45%] min-w-0 flex-none items-center gap-1.5 rounded-sm px-1.5 py-0.5 text-caption text-muted-foreground hover:bg-accent hover:text-foreground">
        <span className="flex flex-none [&>*+*]:-ml-1.5">
          {latest.slice(0, USAGE_STACK_SIZE).map((project) => (
            <span
              key={project.id}
              className="grid size-5 place-items-center rounded-full border border-border bg-surface"
            >
              <ProjectIcon project={project} size="sm" />
            </span>
          ))}
        </span>
        <span className="truncate">{summary}</span>
      </PopoverTrigger>
      <PopoverContent align="end" className="gap-2">
        <div className="flex items-baseline justify-between gap-2">
          <PopoverTitle className="truncate">{name}</PopoverTitle>
          <span className="flex-none text-caption text-muted-foreground">
            {t(($) => $.workflows.settings.projects, { count })}
          </span>
        </div>
        <ProjectLinks projects={latest} onOpen={() => setOpen(false)} />
        {isDefault && (
          <p className="flex items-start gap-1.5 text-caption text-muted-foreground">
            <Info size={12} aria-hidden className="mt-0.5 flex-none" />
            {t(($) => $.workflows.settings.default_covers_no_project)}
          </p>
        )}
      </PopoverContent>
    </Popover>
  )
}

function ProjectLinks({ projects, onOpen }: { projects: readonly Project[]; onOpen: () => void }) {
  const { t } = useT('issues')
  const paths = useWorkspacePaths()
  const matches = useNameMatch()
  const [search, setSearch] = useState('')
  const shown = projects.filter(({ title }) => matches(title, search))
  const label = t(($) => $.workflows.settings.filter_projects)
  return (
    <>
      {projects.length >= USAGE_FILTER_MIN && (
        <Input
          {...KEEPS_TEXT}
          value={search}
          aria-label={label}
          placeholder={label}
          onChange={({ target }) => setSearch(target.value)}
        />
      )}
      <ul className="-mx-1 flex max-h-64 flex-col overflow-y-auto">
        {shown.length === 0 && (
          <li className="px-2 py-1.5 text-muted-foreground">{t(($) => $.workflows.settings.no_matching_projects)}</li>
        )}
        {shown.map((project) => (
          <li key={project.id}>
            <AppLink
              href={paths.projectDetail(project.id)}
              onClick={onOpen}
              className="flex h-8 items-center gap-2 rounded-sm px-2 text-label font-normal hover:bg-accent"
            >
              <ProjectIcon project={project} size="sm" />
              <span className="truncate">{project.title}</span>
              <span className="ml-auto text-caption text-muted-foreground tabular-nums">{project.issue_count}</span>
            </AppLink>
          </li>
        ))}
      </ul>
    </>
  )
}
