/*
 * Stacks the sections for progress, breakdown and latest activity in the side panel of a project.
 * It keeps no state: a chosen breakdown row and the button for all activity are passed on to the
 * parent, which changes the tab.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { getProjectProgress } from '@quorvel/core/projects/project-progress.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ObjectPanelSection } from '../../layout/object-page/object-panel.tsx'
import { ProjectProgressSection } from './progress-section.tsx'
import { ProjectActivityFeed } from './project-activity-feed.tsx'
import { ProjectBreakdown, type BreakdownFilter } from './project-breakdown.tsx'

/** The number of activity entries in the summary. */
export const ACTIVITY_DIGEST = 5

/**
 * `onFilter` is handed to the breakdown unchanged, even when it is left out. `readOnly` reaches
 * only the progress section, as the other two are not told about it.
 */
interface ProjectInsightsProps {
  project: Project
  onFilter?: (filter: BreakdownFilter) => void
  onShowActivity: () => void
  readOnly?: boolean
}

/** A summary of the project's state: progress, distribution of the issues, and latest activity. */
export function ProjectInsights({ project, onFilter, onShowActivity, readOnly = false }: ProjectInsightsProps) {
  const { t } = useT('projects')
  // With a scope of 0 there is nothing to distribute, so the breakdown is left out together with
  // its heading. Progress and activity are always shown, the latter cut to `ACTIVITY_DIGEST`
  // entries.
  return (
    <>
      <ObjectPanelSection title={t(($) => $.detail.section_progress)}>
        <ProjectProgressSection project={project} readOnly={readOnly} />
      </ObjectPanelSection>
      {getProjectProgress(project).scope > 0 && (
        <ObjectPanelSection title={t(($) => $.detail.section_breakdown)}>
          <ProjectBreakdown project={project} onFilter={onFilter} />
        </ObjectPanelSection>
      )}
      <ObjectPanelSection
        title={t(($) => $.detail.section_activity)}
        action={
          <Button variant="ghost" size="xs" onClick={onShowActivity}>
            {t(($) => $.detail.activity.view_all)}
          </Button>
        }
      >
        <div className="pt-1 pb-4">
          <ProjectActivityFeed projectId={project.id} limit={ACTIVITY_DIGEST} dense />
        </div>
      </ObjectPanelSection>
    </>
  )
}
