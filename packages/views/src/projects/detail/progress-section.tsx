/*
 * Shows how far a project has come, as a percentage with a bar and a legend, followed by a trend
 * chart and a forecast. The figures come from the project itself until the progress query has
 * delivered its detail, so there is something to show on the first render. The chart and the
 * forecast need that detail and appear later. A project without countable issues gets an empty
 * state instead, from which issues can be created or added.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { getProjectProgress, projectProgressOptions } from '@quorvel/core/projects/project-progress.ts'
import type { Project, ProjectProgress } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { PercentNumberFlow } from '@quorvel/ui/components/number-flows.tsx'
import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useModalStore } from '../../modals/modal-store.ts'
import { ForecastNote, ProgressTrend } from './progress-trend.tsx'

interface ProjectProgressSectionProps {
  project: Project
  /**
   * Has an effect only in the empty state, where it hides the hint and the buttons.
   */
  readOnly: boolean
}

export function ProjectProgressSection({ project, readOnly }: ProjectProgressSectionProps) {
  const { data: detail } = useQuery(projectProgressOptions(useWorkspaceId(), project.id))
  const progress: ProjectProgress = detail?.progress ?? getProjectProgress(project)
  // Has to come before ProgressSummary, which divides by the scope.
  if (progress.scope === 0)
    return <ProjectProgressEmpty project={project} cancelled={progress.cancelled} readOnly={readOnly} />
  // The chart needs at least two entries of history. The note is given the detail in any case and
  // decides for itself whether it has something to say.
  return (
    <div className="pt-1 pb-2">
      <ProgressSummary progress={progress} />
      {detail && detail.history.length > 1 && <ProgressTrend {...detail} dueDate={project.due_date} />}
      {detail && <ForecastNote {...detail} progress={progress} dueDate={project.due_date} />}
    </div>
  )
}

interface ProjectProgressEmptyProps extends ProjectProgressSectionProps {
  /** The number of cancelled issues. */
  cancelled: number
}

/**
 * The percentage is fixed at 0% here. The cancelled count is still shown, so a project with a
 * scope of 0 and 3 cancelled issues doesn't look as if it had never had any. An archived project
 * gets no hint and no buttons.
 */
function ProjectProgressEmpty({ project, cancelled, readOnly }: ProjectProgressEmptyProps) {
  const { t } = useT('projects')
  // The two dialogs opened below are given the project's id under different keys, project_id and
  // projectId, so their arguments aren't interchangeable.
  const open = useModalStore((state) => state.open)
  return (
    <div className="flex flex-col gap-2 pt-1 pb-2">
      <p className="flex items-baseline gap-2">
        <span className="text-title-lg tabular-nums">0%</span>
        <span className="text-caption text-muted-foreground">{t(($) => $.detail.no_issues_yet)}</span>
      </p>
      <div className="h-2 rounded-full bg-muted" />
      <CancelledNote count={cancelled} />
      {!project.archived_at && !readOnly && (
        <>
          <p className="text-caption text-muted-foreground">{t(($) => $.detail.progress_panel.empty_hint)}</p>
          <div className="flex flex-wrap gap-2">
            <Button variant="outline" size="xs" onClick={() => open('create-issue', { project_id: project.id })}>
              <Plus />
              {t(($) => $.detail.empty_issues_new_button)}
            </Button>
            <Button variant="outline" size="xs" onClick={() => open('project-add-issue', { projectId: project.id })}>
              {t(($) => $.detail.empty_issues_add_existing)}
            </Button>
          </div>
        </>
      )}
    </div>
  )
}

function ProgressSummary({ progress }: { progress: ProjectProgress }) {
  const { t } = useT('projects')
  const { scope, completed, started, unstarted, percent, cancelled } = progress
  // The order is that of the bar from left to right, and also that of the legend and the spoken
  // label. The unstarted part isn't drawn, as the bar's own background stands for it: with a scope
  // of 8, of which 2 are completed and 4 started, the parts take 25% and 50%, and the last 25%
  // stay bare.
  const legend = [
    { name: t(($) => $.detail.progress_panel.legend_completed), count: completed, swatch: 'bg-info', isDrawn: true },
    { name: t(($) => $.detail.progress_panel.legend_started), count: started, swatch: 'bg-warning', isDrawn: true },
    { name: t(($) => $.detail.progress_panel.legend_unstarted), count: unstarted, swatch: 'bg-input', isDrawn: false },
  ]
  // The bar is announced as a single image whose label contains all three counts. The legend below
  // it is hidden from screen readers, because it would repeat them.
  return (
    <div className="flex flex-col gap-2">
      <p className="flex items-baseline gap-2">
        <PercentNumberFlow value={percent} className="text-title-lg" />
        <span className="text-caption text-muted-foreground">
          {t(($) => $.detail.progress_panel.summary, { count: scope, completed })}
        </span>
      </p>
      <div
        role="img"
        aria-label={legend.map(({ name, count }) => `${name} ${count}`).join(', ')}
        className="flex h-2 overflow-hidden rounded-full bg-muted"
      >
        {legend.map(
          ({ name, count, swatch, isDrawn }) =>
            isDrawn && <ProgressPart key={name} share={count / scope} className={swatch} />,
        )}
      </div>
      <ul aria-hidden className="flex flex-wrap gap-x-3 gap-y-1 text-caption text-muted-foreground">
        {legend.map(({ name, count, swatch }) => (
          <li key={name} className="flex items-center gap-1.5">
            <span className={cn('size-2 rounded-[2px]', swatch)} />
            {name}
            <span className="text-foreground tabular-nums">{count}</span>
          </li>
        ))}
      </ul>
      <CancelledNote count={cancelled} />
    </div>
  )
}

/**
 * The share is a fraction and not a percentage: 0.25 gives a width of 25%. Callers have to rule
 * out a total of zero before dividing, since 0 / 0 would give an invalid width. The part takes its
 * height from its parent, which therefore needs a fixed one.
 */
export const ProgressPart = ({ share, className }: { share: number; className: string }) => (
  <div
    className={cn(
      'h-full transition-[width] duration-200 ease-[cubic-bezier(0.23,1,0.32,1)] motion-reduce:transition-none',
      className,
    )}
    style={{ width: `${share * 100}%` }}
  />
)

function CancelledNote({ count }: { count: number }) {
  const { t } = useT('projects')
  // Leaves the line out entirely instead of reporting zero cancelled issues.
  if (count === 0) return null
  return <p className="text-caption text-faint-foreground">{t(($) => $.detail.progress_panel.cancelled, { count })}</p>
}
