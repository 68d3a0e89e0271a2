import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { autopilotListOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useArchiveProject, useRestoreProject } from '@quorvel/core/projects/project-mutations.ts'
import { countOpenIssues } from '@quorvel/core/projects/project-rules.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { ArchiveProjectsDialog } from './archive-projects-dialog.tsx'

interface PendingArchive {
  rows: Project[]
  autopilotCount: number
  onArchived?: () => void
}

interface ArchiveOptions {
  /** Archives without asking. For callers that have already asked the user. */
  immediate?: boolean
  /** Called once, when at least one project is archived. */
  onArchived?: () => void
}

/** Returns the number of active autopilots in these projects. Returns 0 if the list can't be loaded. */
async function countAutopilots(client: QueryClient, ws: string, projects: readonly Project[]): Promise<number> {
  const ids = new Set(projects.map(({ id }) => id))
  try {
    const { autopilots } = await client.fetchQuery(autopilotListOptions(ws))
    return autopilots.filter(({ status, project_id }) => status === 'active' && ids.has(project_id ?? '')).length
  } catch {
    return 0
  }
}

export interface ArchiveProjects {
  requestArchive: (rows: readonly Project[], options?: ArchiveOptions) => Promise<void>
  /** The confirmation dialog. Render it once, next to the button that calls `requestArchive`. */
  dialog: ReactNode
}

/** Archives projects. Asks first if that would pause autopilots or leave open issues. */
export function useArchiveProjects(): ArchiveProjects {
  const { t } = useT('projects')
  const report = useReportedChange()
  const failureText = useFailureText()
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const { mutateAsync: archive } = useArchiveProject()
  const { mutateAsync: restore } = useRestoreProject()
  // Kept while the dialog closes, so that its text doesn't change during the animation.
  const [pending, setPending] = useState<PendingArchive>()
  const [isOpen, setOpen] = useState(false)
  const [isArchiving, setArchiving] = useState(false)

  async function undo(projects: readonly Project[]) {
    const restoreAgain = (project: Project) => ({
      action: { label: t(($) => $.archive.undo), onClick: () => void undo([project]) },
    })
    await Promise.all(
      projects.map((project) =>
        restore(project.id).catch((error: unknown) => toast.error(failureText(error), restoreAgain(project))),
      ),
    )
  }

  async function archiveAll(rows: readonly Project[], onArchived?: () => void) {
    const archived: Project[] = []
    let pausedCount = 0
    await report(async () => {
      for (const project of rows) {
        // Archive the projects one by one, so that after a failure it is clear which ones are archived.
        const { pausedAutopilotIds } = await archive(project.id)
        archived.push(project)
        pausedCount += pausedAutopilotIds.length
      }
    })
    const [first, ...others] = archived
    if (!first) return
    onArchived?.()
    toast.success(
      others.length === 0
        ? t(($) => $.archive.toast_archived, { name: first.title })
        : t(($) => $.archive.toast_archived_count, { count: archived.length }),
      {
        ...(pausedCount > 0 && { description: t(($) => $.archive.toast_paused, { count: pausedCount }) }),
        action: { label: t(($) => $.archive.undo), onClick: () => void undo(archived) },
      },
    )
  }

  async function requestArchive(asked: readonly Project[], { immediate, onArchived }: ArchiveOptions = {}) {
    const rows = asked.filter(({ archived_at }) => !archived_at)
    if (rows.length === 0) return
    const autopilotCount = immediate ? 0 : await countAutopilots(client, ws, rows)
    if (immediate || (autopilotCount === 0 && countOpenIssues(rows) === 0)) {
      await archiveAll(rows, onArchived)
      return
    }
    setPending({ rows, autopilotCount, onArchived })
    setOpen(true)
  }

  async function confirm() {
    if (!pending || !isOpen || isArchiving) return
    setArchiving(true)
    try {
      await archiveAll(pending.rows, pending.onArchived)
    } finally {
      setOpen(false)
      setArchiving(false)
    }
  }

  const dialog = pending && (
    <ArchiveProjectsDialog
      open={isOpen}
      projects={pending.rows}
      autopilotCount={pending.autopilotCount}
      isArchiving={isArchiving}
      onConfirm={() => void confirm()}
      onClose={() => setOpen(false)}
    />
  )
  return { requestArchive, dialog }
}
