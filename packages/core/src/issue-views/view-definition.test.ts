/*
 * Checks what a saved view stores, when a page counts as modified against it, where it opens and
 * which filters the built-in views fix. Most cases turn a page's state into a definition and
 * compare it with another state. The comparison goes by the meaning of the filters, so ids in rule
 * trees must not matter.
 */
import { describe, expect, it } from 'vitest'
import { advancedFilterFromSimple } from '../issues/filters/convert-filters.ts'
import { createFilterCondition, createFilterGroup } from '../issues/filters/filter-tree.ts'
import { defaultViewState, type IssueViewState } from '../issues/stores/view-state.ts'
import { workspaceScoped } from '../paths/workspace-paths.ts'
import { filteredBuiltinBaseline, filteredBuiltinView } from './builtin-views.ts'
import { issueViewTarget } from './issue-view-target.ts'
import {
  isIssueViewUndefined,
  issueViewDefinitionFromState,
  issueViewSeedDefinition,
  modifiedFilterDimensions,
} from './view-definition.ts'

const state = (fields: Partial<IssueViewState> = {}): IssueViewState => ({ ...defaultViewState(), ...fields })
/**
 * The base for most cases below. `priority` is both selected and negated, because a negation
 * without a selection would be dropped from the definition.
 */
const saved = state({
  statusFilters: ['todo', 'done'],
  priorityFilters: ['high'],
  negatedFilters: ['priority'],
  propertyFilters: { size: ['l'] },
  agentIdleFilter: true,
})
const view = issueViewDefinitionFromState(saved)

it('an untouched view compares equal to what it stores, whatever else the person has set', () => {
  expect(issueViewSeedDefinition(view)).toEqual(view)
  expect(issueViewSeedDefinition({})).toEqual(issueViewDefinitionFromState(state()))
  // A date range and hidden statuses belong to the person, so they must not mark the view as
  // modified.
  const own = {
    dateFilter: { field: 'created_at', from: '2026-01-01', to: '2026-01-02' },
    hiddenStatuses: ['done'],
  } as const
  expect([...modifiedFilterDimensions(view, { ...saved, ...own, hiddenStatuses: ['done'] })]).toEqual([])
  // The counts guard the stored format: a field that is added to or removed from the definition
  // fails here until the number is changed on purpose.
  expect(Object.keys(view.query)).toHaveLength(17)
  expect(Object.keys(view.display)).toHaveLength(14)
})

/** The same filters as a rule tree, with new ids. */
const asRules = ({ agentIdleFilter, ...fields }: IssueViewState) =>
  state({ agentIdleFilter, advancedFilter: advancedFilterFromSimple(fields, fields.negatedFilters) })
/**
 * Matches either condition, which separate simple filters can't express. Such a tree is therefore
 * compared by its signature, and each call yields new ids to prove that they are left out of it.
 */
const either = () =>
  createFilterGroup('any', [createFilterCondition('status', ['todo']), createFilterCondition('priority', ['high'])])

// Each case saves `from` as a view, or `saved` if it is omitted, and then opens the page in the
// state `live`. Assignees include the choice of nobody, the two agent filters share the key
// `agentRunning`, and a selection in another order counts as a change. A negated `label` without
// selected labels has no effect, so it reports nothing.
describe('the filters that differ from a view', () => {
  it.each<{ change: string; live: IssueViewState; from?: IssueViewState; modified: string[] }>([
    { change: 'rules that say the same', live: asRules(saved), modified: [] },
    {
      change: 'the same tree with new ids',
      from: state({ advancedFilter: either() }),
      live: state({ advancedFilter: either() }),
      modified: [],
    },
    {
      change: 'a tree that simple filters can not say',
      live: state({ advancedFilter: either() }),
      from: state(),
      modified: ['advanced'],
    },
    { change: 'another order', live: { ...saved, statusFilters: ['done', 'todo'] }, modified: ['status'] },
    {
      change: 'a negation without a selection',
      live: { ...saved, negatedFilters: ['priority', 'label'] },
      modified: [],
    },
    { change: 'a negation', live: { ...saved, negatedFilters: ['priority', 'status'] }, modified: ['status'] },
    { change: 'nobody', live: { ...saved, includeNoAssignee: true }, modified: ['assignee'] },
    {
      change: 'other properties',
      live: { ...saved, propertyFilters: { team: ['a'] } },
      modified: ['property:size', 'property:team'],
    },
    {
      change: 'agents that run instead of idle ones',
      live: { ...saved, agentIdleFilter: false, agentRunningFilter: true },
      modified: ['agentRunning'],
    },
    { change: 'unread ones', live: { ...saved, unreadFilter: true }, modified: ['unread'] },
  ])('after a change to $change', ({ live, from = saved, modified }) => {
    // The array also fixes the order of the keys: dimensions come first, then properties, with
    // those of the saved view before new ones, then the remaining filters.
    expect([...modifiedFilterDimensions(issueViewDefinitionFromState(from), live)]).toEqual(modified)
  })
})

it('a view waits for its conditions until it shows something else than its page', () => {
  // `any` is the scope variant that adds no restriction, so by default only the fields decide.
  const isUndefined = (fields: Partial<IssueViewState>, scope_variant: string | null = 'any') =>
    isIssueViewUndefined({ ...issueViewDefinitionFromState(state(fields)), scope_variant })
  // A group without conditions filters nothing and must count as blank, just like no group at all.
  expect([isUndefined({}), isUndefined({ advancedFilter: createFilterGroup() })]).toEqual([true, true])
  // One case for each way to be defined: a scope variant, which decides before any comparison, a
  // display setting and a filter.
  expect([isUndefined({}, 'agents'), isUndefined({ viewMode: 'list' }), isUndefined({ unreadFilter: true })]).toEqual([
    false,
    false,
    false,
  ])
})

// A project view without an id and a view of the unknown scope `cycle` both fall back to the
// workspace's issues.
it.each([
  { scope_type: 'my', scope_id: null, href: '/acme/my-issues?view=v%261', container: 'ws:my' },
  { scope_type: 'project', scope_id: 'p', href: '/acme/projects/p?view=v%261', container: 'ws:project:p' },
  { scope_type: 'project', scope_id: null, href: '/acme/issues?view=v%261', container: 'ws:workspace' },
  { scope_type: 'cycle', scope_id: 'c', href: '/acme/issues?view=v%261', container: 'ws:workspace' },
])('a view of $scope_type $scope_id opens at $href', ({ href, container, ...scope }) => {
  const target = issueViewTarget('ws', { id: 'v&1', ...scope }, workspaceScoped('acme'))
  expect([target.href, target.containerKey]).toEqual([href, container])
})

// `toString` is a name that plain objects inherit, so a careless lookup by key would find a
// function instead of null.
it('built-in views fix their filters, and saved ones fix nothing', () => {
  expect(filteredBuiltinBaseline(filteredBuiltinView('my_work'))?.relation).toEqual(new Set(['assigned', 'my_agents']))
  expect(filteredBuiltinBaseline({ id: 'working' })?.agentRunning).toBe(true)
  expect([
    filteredBuiltinView('all_issues'),
    filteredBuiltinView('toString'),
    filteredBuiltinBaseline({ id: 'v' }),
  ]).toEqual([null, null, null])
})
