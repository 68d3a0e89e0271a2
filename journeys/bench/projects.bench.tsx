import '@quorvel/ui/styles.css'
import { PROJECT_STATUS_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import { useProjectViewStore } from '@quorvel/core/projects/project-view-store.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { show } from '@quorvel/views/issues/pickers/pickers.test-support.tsx'
import { ProjectsPage } from '@quorvel/views/projects/list/projects-page.tsx'
import { drawn, rest } from '@quorvel/views/testing/frames.ts'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { figure } from './figure.ts'

it('draws a board of 300 projects', async () => {
  await page.viewport(1280, 800)
  // The statuses take turns, which spreads the cards over all columns. `done_count` runs from 0 to
  // 19 and so stays below the 20 issues of each project.
  const projects = Array.from({ length: 300 }, (_, index): Project => ({
    id: `${index}`,
    workspace_id: 'acme',
    title: `Project ${index}`,
    status: PROJECT_STATUS_ORDER[index % PROJECT_STATUS_ORDER.length],
    priority: 'high',
    lead_type: 'member',
    lead_id: 'mira',
    due_date: '2026-12-24',
    issue_count: 20,
    done_count: index % 20,
    created_at: '2026-01-01',
  }))
  await show(
    <div className="flex h-195 flex-col">
      <ProjectsPage />
    </div>,
    { projects, server: { listPins: async () => [], listProjects: async () => ({ projects, total: 300 }) } },
  )
  // Without `exact`, the text would also match "Project 10" and others.
  await expect.element(page.getByText('Project 1', { exact: true })).toBeVisible()
  await rest(500)
  const board = await drawn(() => useProjectViewStore.setState({ layout: 'board' }))
  // Makes sure that the time covers every card: a board that left some out would look faster than
  // it is.
  expect(document.querySelectorAll('[data-qv=board-card]')).toHaveLength(300)
  figure('projects: a board of 300 of them drawn', board, 'ms', 1000)
})
