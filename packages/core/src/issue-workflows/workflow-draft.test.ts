/*
 * Checks how a saved workflow becomes an editable draft, how edits, templates and colleagues'
 * changes are merged into it, and which request body results. Many cases spread one shared draft
 * into variants, so the functions under test must not mutate it. One case goes through the shared
 * draft store and removes its entry at the end.
 */
import { omit } from '../lib/omit.ts'
import { expect, it } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import type { IssueWorkflow, IssueWorkflowStep } from '../api/endpoints/workflows.ts'
import { draftOnSaved, dropSavedDraft, useWorkflowDraftStore } from './workflow-draft-store.ts'
import {
  columnNamed,
  draftFrom,
  draftFromTemplate,
  incompleteColumn,
  mappingPlanFrom,
  proposed,
  WORKFLOW_TEMPLATES,
  withColumn,
  withExistingStatuses,
  replaceStatus,
  workflowInput,
} from './workflow-draft.ts'

const step = (status_key: string, fields: Partial<IssueWorkflowStep> = {}): IssueWorkflowStep => ({
  status_key,
  handler: { type: 'none' },
  instructions: '',
  ...fields,
})
/**
 * The next status is an optional column, so a case can turn that column off and see the reference
 * disappear.
 */
const toPico = { handler: { type: 'agent', id: 'pico' }, instructions: 'Test', next_status_key: 'blocked' } as const
/**
 * The spaces around the name show that saving trims it. No step has the backlog status, so backlog
 * starts off, which the case that turns it on relies on.
 */
const saved = draftFrom({
  name: ' Release ',
  description: '',
  steps: [step('todo'), step('in_review', toPico), step('blocked'), step('done'), step('cancelled')],
})

it('sends the columns that are on, and no status that the workflow lacks', () => {
  expect(workflowInput(saved, false)).toEqual({
    name: 'Release',
    description: '',
    steps: [
      { status_key: 'todo' },
      { status_key: 'in_review', ...toPico },
      { status_key: 'blocked' },
      { status_key: 'done' },
      { status_key: 'cancelled' },
    ],
  })
  const withoutNext = omit(toPico, ['next_status_key'])
  // Turning blocked off removes it from the possible targets, so the handoff loses its next status
  // but keeps the rest. The second argument marks the default workflow, whose name isn't sent.
  expect(workflowInput({ ...saved, blocked: false }, true)).toEqual({
    description: '',
    steps: [
      { status_key: 'todo' },
      { status_key: 'in_review', ...withoutNext },
      { status_key: 'done' },
      { status_key: 'cancelled' },
    ],
  })
})

it('moves a handoff along when its column gets another status', () => {
  // The replaced column gets the status key as its id. Handoffs are found by column id, so the
  // entry has to move from in_review to testing.
  const { handoffs, middle } = replaceStatus(saved, 'in_review', 'testing')
  expect(handoffs).toEqual({ testing: toPico })
  expect(middle).toEqual([{ id: 'testing', status_key: 'testing' }])
})

it('drops what only agents read when a member gets the issues, and waits until one is chosen', () => {
  const member = { ...saved, handoffs: { in_review: { ...toPico, handler: { type: 'member' as const } } } }
  expect(incompleteColumn(member)?.id).toBe('in_review')
  const chosen = { ...saved, handoffs: { in_review: { ...toPico, handler: { type: 'member' as const, id: 'mira' } } } }
  expect(incompleteColumn(chosen)).toBeUndefined()
  expect(workflowInput(chosen, false).steps?.[1]).toEqual({
    status_key: 'in_review',
    handler: { type: 'member', id: 'mira' },
    instructions: '',
  })
})

it('finds the statuses that a template asks for, and proposes the others', () => {
  const texts = { name: 'Writing', description: '' }
  // The translated name EDITING matches the existing status editing because names are compared
  // without regard to case.
  const draft = draftFromTemplate(WORKFLOW_TEMPLATES[1]!, texts, (name) => name.toUpperCase(), [
    { key: 'being_edited', name: 'editing' },
  ])
  expect(draft.middle).toEqual([
    { id: 'new:drafting', new_name: 'DRAFTING', category: 'started' },
    { id: 'being_edited', status_key: 'being_edited' },
    { id: 'in_review', status_key: 'in_review' },
  ])
  expect(workflowInput(draft, false).steps?.[2]).toEqual({ new_status: { name: 'DRAFTING', category: 'started' } })
})

it('uses a status that was created meanwhile once, and never a fixed one', () => {
  // Both spellings of ready would get the id new:ready, so the second one needs an id of its own.
  // Done resolves to a fixed status, which can't be a middle column.
  const draft = { ...saved, middle: [proposed('Ready'), { ...proposed('ready'), id: 'second' }, proposed('Done')] }
  const next = withExistingStatuses(draft, [
    { key: 'ready', name: 'READY' },
    { key: 'done', name: 'Done' },
  ])
  expect(next.middle).toEqual([{ id: 'new:ready', status_key: 'ready' }])
  expect(withExistingStatuses(next, [])).toBe(next)
})

it('joins a new column with the one of the same name that a colleague has saved, and keeps the typed instructions', () => {
  const base = { ...saved, middle: [] }
  const draft = { ...base, middle: [proposed('Quality')], handoffs: { 'new:quality': toPico } }
  const theirs = { ...base, middle: [{ id: 'quality', status_key: 'quality' }] }
  // The merge leaves two columns for one status. Whichever comes first stays, and it takes over
  // the handoff if it has none.
  const next = withExistingStatuses(draftOnSaved({ base, draft }, theirs), [{ key: 'quality', name: 'Quality' }])
  expect(workflowInput(next, true).steps).toContainEqual({ status_key: 'quality', ...toPico })
  expect(next.middle).toHaveLength(1)
})

it('keeps what is typed while a workflow is saved, and the column that a colleague has added before', () => {
  const { keepDraft, dropDraft } = useWorkflowDraftStore.getState()
  // Both drafts have blocked off, while the server's answer below contains it. That difference
  // stands for the colleague's change.
  const [base, sent] = [saved, { ...saved, description: 'For' }].map((draft) => ({ ...draft, blocked: false }))
  // The stored description is longer than the sent one, so dropSavedDraft finds unsent typing and
  // keeps it on top of the saved workflow.
  keepDraft('w', { base, draft: { ...sent!, description: 'For releases' } })
  const steps = ['todo', 'in_review', 'blocked', 'done', 'cancelled'].map((key) => step(key))
  const workflow = { id: 'w', name: saved.name, description: 'For', steps } as IssueWorkflow
  // The state is read again because keepDraft replaces the drafts object.
  dropSavedDraft(useWorkflowDraftStore.getState(), 'w', { base, draft: sent! }, workflow)
  const kept = useWorkflowDraftStore.getState().drafts['w']!
  expect(draftOnSaved(kept, draftFrom(workflow))).toMatchObject({ description: 'For releases', blocked: true })
  dropDraft('w')
})

it.each([
  { name: 'in review', column: 'in_review', adds: false },
  { name: 'DONE', column: 'done', adds: false },
  { name: 'Backlog', column: 'backlog', adds: false, turnsOn: true },
  { name: 'Testing', column: 'testing', adds: true },
  { name: 'New', column: 'new:new', adds: true },
])('has each status once when "$name" is added', ({ name, column, adds, turnsOn = false }) => {
  const statuses = ['backlog', 'in_review', 'done', 'testing'].map((key) => ({ key, name: key.replace('_', ' ') }))
  const added = withColumn(saved, columnNamed(name, statuses))
  expect(added.column.id).toBe(column)
  expect(added.draft.middle.length).toBe(saved.middle.length + (adds ? 1 : 0))
  expect(added.draft.backlog).toBe(turnsOn)
  // Adding the same name in capitals must find the held column and return the very same draft
  // object, not an equal copy.
  expect(withColumn(added.draft, columnNamed(name.toUpperCase(), statuses)).draft).toBe(added.draft)
})

it('reads a mapping plan from a refusal, and nothing else', () => {
  const refusal = (body: unknown, status = 409) => new ApiError('No', status, '', body)
  const plan = { required: [{ status_key: 'a', suggested_status_key: 'b', issue_count: 2 }] }
  const code = 'workflow_status_mapping_required'
  expect(mappingPlanFrom(refusal({ code, plan }))).toEqual({ ...plan, unchanged: [], total_issues: 0 })
  // In order: no plan, no code, another HTTP status, and an error that isn't an API error.
  expect(
    [refusal({ code }), refusal({ plan }), refusal({ code, plan }, 400), new Error()].map(mappingPlanFrom),
  ).toEqual([undefined, undefined, undefined, undefined])
})

it('keeps a column that one person removes while another writes instructions for it', () => {
  const base = draftFrom({ name: '', description: '', steps: [] })
  const column = { id: 'in_review', status_key: 'in_review' }
  const handoff = { handler: { type: 'agent' as const, id: 'fern' }, instructions: 'Check it' }
  const [before, written] = [
    { ...base, middle: [column] },
    { ...base, middle: [column], handoffs: { in_review: handoff } },
  ]
  // The saved workflow has lost the column, but the merged handoffs still have an entry for it, so
  // the column is put back.
  expect(draftOnSaved({ base: before, draft: written }, base)).toEqual(written)
  expect(draftOnSaved({ base: before, draft: base }, written)).toEqual(written)
  // Without a handoff on either side, the removal stands.
  expect(draftOnSaved({ base: before, draft: base }, before)).toEqual(base)
})
