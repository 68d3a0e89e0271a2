/*
 * Checks the order, the size limit and the workspace check of the recently opened issues.
 */
import { expect, it } from 'vitest'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { selectRecentIssues, useRecentIssuesStore } from './recent-issues.ts'

it('keeps the twenty issues that were opened last, each once, for the workspace that they are in', async () => {
  setCurrentWorkspace('acme', 'w1')
  await Promise.resolve()
  const { recordVisit } = useRecentIssuesStore.getState()
  for (let n = 0; n < 25; n++) recordVisit('w1', `${n}`)
  // Visits 0 to 24 leave 24 in front. Opening 20 again moves it ahead, so the list starts with 20,
  // 24, 23.
  recordVisit('w1', '20')
  recordVisit('w2', 'made while the page moved on')
  const visited = (ws: string) => selectRecentIssues(ws)(useRecentIssuesStore.getState()).map(({ id }) => id)
  expect(visited('w1').slice(0, 3)).toEqual(['20', '24', '23'])
  expect(visited('w1')).toHaveLength(20)
  expect(visited('w2')).toEqual([])
})
