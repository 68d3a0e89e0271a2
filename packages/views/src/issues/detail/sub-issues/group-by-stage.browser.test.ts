import type { Issue } from '@quorvel/core/types/issue.ts'
import { expect, it } from 'vitest'
import { groupSubIssuesByStage } from './group-by-stage.ts'

it('arranges sub-issues by stage, and within it as they were listed', () => {
  const stages = [2, null, 1, undefined, 0, 2]
  const children = stages.map((stage, at) => ({ id: `${at}`, stage }) as Issue)
  const groups = groupSubIssuesByStage(children).map(({ stage, items }) => [stage, items.map(({ id }) => id).join('')])
  expect(groups).toEqual([
    [0, '4'],
    [1, '2'],
    [2, '05'],
    [null, '13'],
  ])
})
