/*
 * Times the context menu twice, because the first opening can include work that later ones are
 * spared. Both have the same goal.
 */
import '@quorvel/ui/styles.css'
import { measureIssueMenu } from '@quorvel/views/issues/menu/issue-context-menu.bench.tsx'
import { it } from 'vitest'
import { figure } from './figure.ts'

it('shows the menu of one issue among 50,000', async () => {
  const { first, another } = await measureIssueMenu()
  figure('50,000 issues: the first context menu', first, 'ms', 150)
  figure('50,000 issues: another context menu', another, 'ms', 150)
})
