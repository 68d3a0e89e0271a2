/*
 * Describes a small set of issues and, for each filter, the names of those it must find. The
 * expected names follow from the fields of filterCaseIssues and from today, so a change to any
 * issue or to the day can affect many cases. Several cases come in pairs, with and without a
 * negation, to pin down what happens to issues that lack a value. The helpers condition and group
 * only shorten the nested filters.
 */
import type { IssueTableFilters } from '@quorvel/core/types/issue-table.ts'

/**
 * Test cases for the filters, shared by this server and the client's own filter code. Names stand for the ids of
 * issues, people ("me", "ana"), the user's agent ("fern"), labels, projects and properties.
 */
export const today = '2026-11-12' // a Thursday

export interface FilterCaseIssue {
  /**
   * Cases refer to issues by this exact text, including the curved apostrophe in ana’s and fern’s.
   */
  name: string
  status?: string
  priority?: string
  assignee?: [type: 'member' | 'agent', name: string]
  /**
   * The name of a member, which is why it has no type, unlike the assignee. If it is left out, the
   * creator is "me": the case "created by me" finds all issues but ana’s.
   */
  creator?: string
  project?: string
  /**
   * The name of the parent issue. An issue with a parent is left out when include_sub_issues is
   * false.
   */
  parent?: string
  labels?: string[]
  due?: string
  /**
   * Names of issues that must be finished first. Both waiting and finished wait for mine, but only
   * the former counts as blocked, because the latter is done itself.
   */
  waitsFor?: string[]
  properties?: Record<string, unknown>
}

/**
 * The due dates lie on the edges of the date filters. With today as 2026-11-12, the week runs from
 * 2026-11-09 (ana’s) to 2026-11-15 (part), and the next 7 days end on 2026-11-18 (fern’s), so
 * waiting on 2026-11-19 is just outside. The sizes 3 and 12 show whether numbers are compared as
 * numbers, because as text "12" would come before "3".
 */
export const filterCaseIssues: FilterCaseIssue[] = [
  { name: 'bare' },
  {
    name: 'mine',
    status: 'in_progress',
    priority: 'high',
    assignee: ['member', 'me'],
    project: 'app',
    labels: ['bug', 'ui'],
    due: '2026-11-12',
    properties: { size: 3, tags: ['red', 'blue'], note: 'Ask Nils first', urgent: true, met: '2026-11-02' },
  },
  {
    name: 'ana’s',
    status: 'in_review',
    priority: 'low',
    assignee: ['member', 'ana'],
    creator: 'ana',
    project: 'app',
    due: '2026-11-09',
    properties: { size: 12, urgent: false, met: '2026-12-01' },
  },
  {
    name: 'fern’s',
    status: 'todo',
    priority: 'high',
    assignee: ['agent', 'fern'],
    project: 'shop',
    labels: ['bug'],
    due: '2026-11-18',
  },
  { name: 'waiting', status: 'todo', assignee: ['member', 'me'], waitsFor: ['mine'], due: '2026-11-19' },
  { name: 'finished', status: 'done', project: 'shop', waitsFor: ['mine'], due: '2026-11-08' },
  { name: 'part', parent: 'mine', labels: ['ui'], due: '2026-11-15' },
]

/**
 * Makes include_sub_issues optional, so that a case needs to mention it only if it matters. The
 * first case has no filters and finds part, so leaving it out must include sub-issues.
 */
type Named = Omit<IssueTableFilters, 'include_sub_issues'> & { include_sub_issues?: boolean }

export interface FilterCase {
  /**
   * Completes a sentence about the situation, so that it can serve as the title of a test.
   */
  when: string
  filters: Named
  /**
   * The names of all issues that match, in the order of filterCaseIssues. An issue that is found
   * but not listed is as wrong as one that is missing.
   */
  finds: string[]
}

/**
 * Builds one condition of an advanced filter. The field is the name of a dimension, or property:
 * and a name, as in property:size. The key negate is added only if it is true. "Nobody" is the
 * value none here, while the plain filters use include_no_assignee and properties use __none__.
 */
const condition = (field: string, values: unknown[], negate = false) => ({ field, values, ...(negate && { negate }) })
/**
 * Joins its children by match, which is "all" or "any" in the cases below. Children can be
 * conditions or further groups, so groups can be nested.
 */
const group = (match: string, ...children: unknown[]) => ({ match, children })

/**
 * Filters of different fields narrow each other, while the values within one field widen it. A
 * negated filter keeps issues without a value: "not a project" with app also finds bare, which has
 * no project. Filters without values and unknown relations drop out instead of matching nothing,
 * so "a relation nobody knows" still finds finished through its status. The list of unread issues
 * is the exception, because an empty one finds no issue.
 */
export const filterCases: FilterCase[] = [
  { when: 'nothing is asked', filters: {}, finds: ['bare', 'mine', 'ana’s', 'fern’s', 'waiting', 'finished', 'part'] },
  { when: 'one of two statuses', filters: { statuses: ['in_progress', 'in_review'] }, finds: ['mine', 'ana’s'] },
  { when: 'two dimensions', filters: { statuses: ['todo'], priorities: ['high'] }, finds: ['fern’s'] },
  {
    when: 'one of two people',
    filters: {
      assignees: [
        { type: 'member', id: 'ana' },
        { type: 'agent', id: 'fern' },
      ],
    },
    finds: ['ana’s', 'fern’s'],
  },
  {
    when: 'a person or nobody',
    filters: { assignees: [{ type: 'member', id: 'ana' }], include_no_assignee: true },
    finds: ['bare', 'ana’s', 'finished', 'part'],
  },
  {
    when: 'not a person: issues of nobody stay',
    filters: { assignees: [{ type: 'member', id: 'me' }], negate: ['assignees'] },
    finds: ['bare', 'ana’s', 'fern’s', 'finished', 'part'],
  },
  {
    when: 'neither a person nor nobody',
    filters: { assignees: [{ type: 'member', id: 'me' }], include_no_assignee: true, negate: ['assignees'] },
    finds: ['ana’s', 'fern’s'],
  },
  { when: 'a negation without values', filters: { negate: ['assignees'], statuses: ['done'] }, finds: ['finished'] },
  { when: 'a creator', filters: { creators: [{ type: 'member', id: 'ana' }] }, finds: ['ana’s'] },
  {
    when: 'a project or none',
    filters: { project_ids: ['shop'], include_no_project: true },
    finds: ['bare', 'fern’s', 'waiting', 'finished', 'part'],
  },
  {
    when: 'not a project',
    filters: { project_ids: ['app'], negate: ['project_ids'] },
    finds: ['bare', 'fern’s', 'waiting', 'finished', 'part'],
  },
  { when: 'a project’s status', filters: { project_statuses: ['paused'] }, finds: ['fern’s', 'finished'] },
  {
    when: 'not a project’s status: work outside projects stays',
    filters: { project_statuses: ['paused'], negate: ['project_statuses'] },
    finds: ['bare', 'mine', 'ana’s', 'waiting', 'part'],
  },
  { when: 'any of two labels', filters: { label_ids: ['bug', 'ui'] }, finds: ['mine', 'fern’s', 'part'] },
  {
    when: 'not a label',
    filters: { label_ids: ['ui'], negate: ['label_ids'] },
    finds: ['bare', 'ana’s', 'fern’s', 'waiting', 'finished'],
  },
  { when: 'what waits, unless it is finished', filters: { relations: ['blocked'] }, finds: ['waiting'] },
  {
    when: 'mine or my agents’',
    filters: { relations: ['assigned', 'my_agents'] },
    finds: ['mine', 'fern’s', 'waiting'],
  },
  {
    when: 'created by me',
    filters: { relations: ['created'] },
    finds: ['bare', 'mine', 'fern’s', 'waiting', 'finished', 'part'],
  },
  {
    when: 'neither mine nor my agents’',
    filters: { relations: ['assigned', 'my_agents'], negate: ['relations'] },
    finds: ['bare', 'ana’s', 'finished', 'part'],
  },
  { when: 'a relation nobody knows', filters: { relations: ['admired'], statuses: ['done'] }, finds: ['finished'] },
  { when: 'without a due date', filters: { due_dates: ['none'] }, finds: ['bare'] },
  { when: 'overdue', filters: { due_dates: ['overdue'] }, finds: ['ana’s', 'finished'] },
  { when: 'due today', filters: { due_dates: ['today'] }, finds: ['mine'] },
  { when: 'due this week, Monday to Sunday', filters: { due_dates: ['this_week'] }, finds: ['mine', 'ana’s', 'part'] },
  {
    when: 'due in the next 7 days, today included',
    filters: { due_dates: ['next_7_days'] },
    finds: ['mine', 'fern’s', 'part'],
  },
  {
    when: 'not overdue: what has no date stays',
    filters: { due_dates: ['overdue'], negate: ['due_dates'] },
    finds: ['bare', 'mine', 'fern’s', 'waiting', 'part'],
  },
  { when: 'a number as text', filters: { properties: { size: ['3'] } }, finds: ['mine'] },
  {
    when: 'a larger number, not a later text',
    filters: { properties: { size: [{ op: 'gt', value: '3' }] } },
    finds: ['ana’s'],
  },
  {
    when: 'a day before another',
    filters: { properties: { met: [{ op: 'before', value: '2026-11-30' }] } },
    finds: ['mine'],
  },
  {
    when: 'a value or none',
    filters: { properties: { size: [{ op: 'lte', value: '3' }, '__none__'] }, project_ids: ['app'] },
    finds: ['mine'],
  },
  { when: 'one value of a list', filters: { properties: { tags: ['blue'] } }, finds: ['mine'] },
  {
    when: 'part of a text in any case',
    filters: { properties: { note: [{ op: 'contains', value: 'nils' }] } },
    finds: ['mine'],
  },
  { when: 'an unticked box is not a missing one', filters: { properties: { urgent: ['false'] } }, finds: ['ana’s'] },
  {
    when: 'no value',
    filters: { properties: { urgent: ['__none__'] }, statuses: ['todo'] },
    finds: ['bare', 'fern’s', 'waiting', 'part'],
  },
  { when: 'two properties', filters: { properties: { size: ['3', '12'], urgent: ['true'] } }, finds: ['mine'] },
  {
    when: 'any of two conditions',
    filters: { advanced: group('any', condition('statuses', ['done']), condition('label_ids', ['ui'])) },
    finds: ['mine', 'finished', 'part'],
  },
  {
    when: 'a group within a group',
    filters: {
      advanced: group(
        'all',
        condition('project_ids', ['none'], true),
        group('any', condition('priorities', ['low']), condition('property:size', ['3'])),
      ),
    },
    finds: ['mine', 'ana’s'],
  },
  {
    when: 'empty members, which drop out',
    filters: { advanced: group('any', condition('statuses', []), group('all'), condition('statuses', ['done'])) },
    finds: ['finished'],
  },
  {
    when: 'only empty members',
    filters: { advanced: group('any', group('all', condition('statuses', []))), statuses: ['done'] },
    finds: ['finished'],
  },
  {
    when: 'nobody in a condition',
    filters: { advanced: group('all', condition('assignees', ['none', 'member:ana'])) },
    finds: ['bare', 'ana’s', 'finished', 'part'],
  },
  {
    when: 'not a property’s value: what has none stays',
    filters: {
      advanced: group('all', condition('property:size', ['3'], true), condition('due_dates', ['overdue'], true)),
    },
    finds: ['bare', 'fern’s', 'waiting', 'part'],
  },
  { when: 'an empty list of unread issues', filters: { unread_issue_ids: [] }, finds: [] },
  {
    when: 'some unread issues',
    filters: { unread_issue_ids: ['bare', 'part'], include_sub_issues: false },
    finds: ['bare'],
  },
  { when: 'no sub-issues', filters: { label_ids: ['ui'], include_sub_issues: false }, finds: ['mine'] },
]
