/*
 * Times the batch toolbar with generated issues and a selection store of its own. The two
 * measurements depend on their order: the labels button can be clicked only after selecting the
 * issues has made the toolbar appear.
 */
import type { Issue } from '@quorvel/core/types/issue.ts'
import { frame } from '../../testing/frames.ts'
import { showAmong, untilPainted } from '../pickers/pickers.bench.tsx'
import { createIssueSelection, IssueSurfaceSelectionProvider } from '../surface/context/selection.tsx'
import { BatchActionToolbar } from './batch-action-toolbar.tsx'

/** Milliseconds until the toolbar shows after all issues are selected, and until it lists their labels. Runs in a browser's page. */
export async function measureBatchToolbar(count: number, labels: number): Promise<{ bar: number; picker: number }> {
  // The labels are dealt out in turn: with 3 labels, the issues 0 to 5 get id-0, id-1, id-2, id-0,
  // id-1, id-2. `labels` has to be at least 1.
  const issues = Array.from({ length: count }, (_, index): Issue => {
    const id = `id-${index % labels}`
    const day = '2026-01-02T03:04:05.678Z'
    return {
      id: `issue-${index}`,
      workspace_id: 'bench',
      number: index,
      identifier: `QRV-${index}`,
      title: `Issue ${index}`,
      status: 'todo',
      priority: 'none',
      position: index,
      created_at: day,
      updated_at: day,
      labels: [{ id, name: id, color: '#3b82f6' }],
    }
  })
  const selection = createIssueSelection()
  const { end } = await showAmong(
    labels,
    <IssueSurfaceSelectionProvider selection={selection}>
      <BatchActionToolbar issues={issues} />
    </IssueSurfaceSelectionProvider>,
  )
  // Searches the page anew on each call, because the button doesn't exist before the selection. It
  // is found by its English text.
  const button = () =>
    [...document.querySelectorAll<HTMLElement>('[role=toolbar] button')].find(
      ({ textContent }) => textContent === 'Labels',
    )
  const bar = await untilPainted(
    () => selection.getState().select(issues.map(({ id }) => id)),
    () => button() !== undefined,
  )
  await frame()
  const picker = await untilPainted(
    () => button()!.click(),
    () => document.querySelector('[role=option]') !== null,
  )
  end()
  return { bar, picker }
}
