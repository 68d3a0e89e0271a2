/*
 * Checks `findLitRow` with a table of cases, each of which overrides some facts of one base
 * situation: issue `i` belongs to project `P`, whose expanded row lists it, as does `view:1`.
 */
import { expect, it } from 'vitest'
import { findLitRow } from './lit-row.ts'

const listOrder = ['view:1', 'view:2', 'project:P', 'project:none']
const base = {
  plainRowsLit: true,
  issueId: 'i',
  projectId: 'P' as string | null | undefined,
  clickedList: null as string | null,
  homeSource: 'project:P' as string | null,
  expanded: ['project:P'],
  shownIn: ['view:1', 'project:P'],
  listOrder,
}

// A case names only the results that differ from "nothing is highlighted". Where only views list
// the issue, `shownIn` has `view:2` first, yet `view:1` is expected, because the order of
// `listOrder` decides.
it.each([
  { when: 'opened by address', facts: {}, lit: 'project:P' },
  { when: 'clicked in a view', facts: { clickedList: 'view:1' }, lit: 'view:1' },
  { when: 'clicked in a view that no longer lists it', facts: { clickedList: 'view:2' }, lit: 'project:P' },
  { when: 'its expanded project has not loaded it', facts: { shownIn: [] }, lit: 'project:P' },
  { when: 'only views list it', facts: { expanded: [], shownIn: ['view:2', 'view:1'] }, lit: 'view:1' },
  { when: 'its row is collapsed', facts: { expanded: [], shownIn: [] }, located: 'project:P' },
  { when: 'its pin is lit', facts: { plainRowsLit: false } },
  { when: 'it has no row', facts: { projectId: null, homeSource: null, shownIn: [] }, all: true },
  { when: 'nobody knows its project yet', facts: { projectId: undefined, homeSource: null, shownIn: [] } },
])('lights one row when $when', ({ facts, lit = null, located = null, all = false }) => {
  expect(findLitRow({ ...base, ...facts })).toEqual({ litSource: lit, locatedSource: located, issueInAllIssues: all })
})
