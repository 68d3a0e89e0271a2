import { hasStatus } from '../api/api-error.ts'
import type {
  IssueWorkflow,
  IssueWorkflowInput,
  IssueWorkflowStep,
  WorkflowHandoff,
  WorkflowMappingPlan,
} from '../api/endpoints/workflows.ts'
import { workflowNextStatus } from '../issues/queries/workflow-statuses.ts'
import { omit } from '../lib/omit.ts'
import { isRecord } from '../lib/is-record.ts'
import { isSameValue } from '../lib/is-same-value.ts'
import type { IssueStatusCategory } from '../types/issue.ts'
import { hasLongInstructions, modeOf, savedHandoff, stepHandsOff } from './workflow-step.ts'

/**
 * A column in the workflow editor: an existing status of the workspace, or a new one that is created with the workflow.
 */
export type DraftColumn =
  | { id: string; status_key: string }
  | { id: string; new_name: string; category?: IssueStatusCategory }

export interface WorkflowDraft {
  name: string
  description: string
  /** Whether the workflow contains the two optional columns. */
  backlog: boolean
  blocked: boolean
  /** The columns between the fixed ones. */
  middle: DraftColumn[]
  /** By column id. A column without an entry has no handoff. */
  handoffs: Record<string, WorkflowHandoff>
}

export const NO_HANDOFF: WorkflowHandoff = { handler: { type: 'none' }, instructions: '' }

const FIXED_STATUSES = ['backlog', 'todo', 'blocked', 'done', 'cancelled'] as const
/** Whether the status has a fixed position in every workflow. */
export const isFixedWorkflowStatus = (key: string): boolean => (FIXED_STATUSES as readonly string[]).includes(key)
const NEW_WORKFLOW_MIDDLE = ['in_progress', 'in_review']

export const statusKeyOf = (column: DraftColumn): string | undefined =>
  'status_key' in column ? column.status_key : undefined
/** Identifies a column within the editor. The key of a new status is never sent to the server. */
export const columnKey = (column: DraftColumn): string => statusKeyOf(column) ?? column.id

const existing = (status_key: string): DraftColumn => ({ id: status_key, status_key })
export const proposed = (new_name: string, category?: IssueStatusCategory): DraftColumn => ({
  id: `new:${new_name.toLowerCase()}`,
  new_name,
  ...(category && { category }),
})

export function draftFrom({
  name,
  description,
  steps,
}: Pick<IssueWorkflow, 'name' | 'description' | 'steps'>): WorkflowDraft {
  const keys = steps.map(({ status_key }) => status_key)
  return {
    name,
    description,
    backlog: keys.includes('backlog'),
    blocked: keys.includes('blocked'),
    middle: keys.filter((key) => !isFixedWorkflowStatus(key)).map(existing),
    handoffs: Object.fromEntries(
      steps.filter(stepHandsOff).map(({ status_key, handler, instructions, next_status_key, back_status_key }) => [
        status_key,
        {
          handler,
          instructions,
          ...(next_status_key && { next_status_key }),
          ...(back_status_key && { back_status_key }),
        },
      ]),
    ),
  }
}

export const blankDraft = (): WorkflowDraft => ({
  name: '',
  description: '',
  backlog: true,
  blocked: true,
  middle: NEW_WORKFLOW_MIDDLE.map(existing),
  handoffs: {},
})

export type TemplateColumn = { status: string } | { name: string; category: IssueStatusCategory }

export interface WorkflowTemplate {
  id: string
  columns: readonly TemplateColumn[]
}

/** The names of templates and their new statuses are translations under `workflows.templates`. */
export const WORKFLOW_TEMPLATES: readonly WorkflowTemplate[] = [
  {
    id: 'software',
    columns: [{ status: 'in_progress' }, { status: 'in_review' }, { name: 'testing', category: 'started' }],
  },
  {
    id: 'writing',
    columns: [
      { name: 'drafting', category: 'started' },
      { name: 'editing', category: 'started' },
      { status: 'in_review' },
    ],
  },
  { id: 'support', columns: [{ status: 'in_progress' }, { name: 'waiting_for_customer', category: 'started' }] },
]

interface NamedStatus {
  key: string
  name: string
}

/** Returns the column for a typed name, with the existing status if there is one of this name. */
export function columnNamed(name: string, statuses: readonly NamedStatus[]): DraftColumn {
  const known = statuses.find((status) => isSameName(status.name, name))
  return known ? existing(known.key) : proposed(name, 'started')
}

/** Adds a column, or turns it on. A workflow can hold each status only once. */
export function withColumn(draft: WorkflowDraft, column: DraftColumn): { draft: WorkflowDraft; column: DraftColumn } {
  const held = columnsOf(draft).find((placed) => columnKey(placed.column) === columnKey(column))
  if (!held) return { draft: { ...draft, middle: [...draft.middle, column] }, column }
  return { draft: held.isOff ? { ...draft, [held.column.id]: true } : draft, column: held.column }
}

const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

/**
 * Creates a draft from a template. `nameOf` translates the names of the template's new statuses. `statuses` are the
 * existing ones.
 */
export const draftFromTemplate = (
  { columns }: WorkflowTemplate,
  texts: Pick<WorkflowDraft, 'name' | 'description'>,
  nameOf: (name: string) => string,
  statuses: readonly NamedStatus[],
): WorkflowDraft => ({
  ...blankDraft(),
  ...texts,
  middle: columns.map((column) => {
    if ('status' in column) return existing(column.status)
    const name = nameOf(column.name)
    const known = statuses.find((status) => isSameName(status.name, name))
    return known ? existing(known.key) : proposed(name, column.category)
  }),
})

/**
 * Gives new columns the existing status of the same name, which was created meanwhile. If the workflow has a column with
 * that status too, the two become one, with the instructions of the new column. Returns the same draft if there are none.
 */
export function withExistingStatuses(draft: WorkflowDraft, statuses: readonly NamedStatus[]): WorkflowDraft {
  const placed = new Map<string, DraftColumn>()
  const handoffs = { ...draft.handoffs }
  for (const column of draft.middle) {
    const known = 'new_name' in column && statuses.find(({ name }) => isSameName(name, column.new_name))
    const next = known ? { id: column.id, status_key: known.key } : column
    const first = placed.get(columnKey(next))
    const handoff = draft.handoffs[column.id]
    if (first && handoff) handoffs[first.id] ??= handoff
    if (!first && !isFixedWorkflowStatus(columnKey(next))) placed.set(columnKey(next), next)
  }
  const middle = [...placed.values()]
  return isSameValue(middle, draft.middle) ? draft : { ...draft, middle, handoffs }
}

export interface PlacedColumn {
  column: DraftColumn
  isMiddle: boolean
  /** Whether this is an optional column that the workflow doesn't use. */
  isOff: boolean
}

/** All columns in order, including disabled ones. */
export const columnsOf = ({ backlog, blocked, middle }: WorkflowDraft): PlacedColumn[] => {
  const fixed = (key: string, isOff = false) => ({ column: existing(key), isMiddle: false, isOff })
  return [
    fixed('backlog', !backlog),
    fixed('todo'),
    ...middle.map((column) => ({ column, isMiddle: true, isOff: false })),
    fixed('blocked', !blocked),
    fixed('done'),
    fixed('cancelled'),
  ]
}

const activeColumns = (draft: WorkflowDraft) => columnsOf(draft).flatMap(({ column, isOff }) => (isOff ? [] : column))

/** The statuses that issues can have once the workflow is saved. New ones have no key yet. */
export const targetKeysOf = (draft: WorkflowDraft): string[] =>
  activeColumns(draft).flatMap((column) => statusKeyOf(column) ?? [])

/** The steps that the handoff of a column can name, with the column itself. New statuses have no key yet. */
export const stepsBeside = (draft: WorkflowDraft, columnId: string): IssueWorkflowStep[] =>
  activeColumns(draft)
    .filter((column) => 'status_key' in column || column.id === columnId)
    .map((column) => ({ status_key: columnKey(column), ...(draft.handoffs[column.id] ?? NO_HANDOFF) }))

/** The column to which issues go next, new ones included, unless the handoff names another one. */
export function nextColumn(
  draft: WorkflowDraft,
  column: DraftColumn,
  categoryOf: (statusKey: string) => IssueStatusCategory,
): DraftColumn | undefined {
  const active = activeColumns(draft)
  const steps = active.map((one) => ({ status_key: columnKey(one), ...NO_HANDOFF }))
  const key = workflowNextStatus({ steps }, columnKey(column), categoryOf)
  return active.find((one) => columnKey(one) === key)
}

/** A column with a handoff whose assignee hasn't been selected yet. */
export const incompleteColumn = (draft: WorkflowDraft): DraftColumn | undefined =>
  activeColumns(draft).find((column) => {
    const handler = draft.handoffs[column.id]?.handler
    return handler && !handler.id && (modeOf(handler) === 'agent' || handler.type === 'member')
  })

/** A column whose instructions are too long to be saved. */
export const longColumn = (draft: WorkflowDraft): DraftColumn | undefined =>
  activeColumns(draft).find((column) => {
    const handoff = draft.handoffs[column.id]
    return handoff && hasLongInstructions({ status_key: column.id, ...handoff })
  })

/** Gives a column another existing status. The column keeps its handoff. */
export function replaceStatus(draft: WorkflowDraft, columnId: string, statusKey: string): WorkflowDraft {
  const { [columnId]: handoff, ...handoffs } = draft.handoffs
  return {
    ...draft,
    middle: draft.middle.map((column) => (column.id === columnId ? existing(statusKey) : column)),
    handoffs: handoff ? { ...handoffs, [statusKey]: handoff } : handoffs,
  }
}

export function withoutColumn(draft: WorkflowDraft, columnId: string): WorkflowDraft {
  return {
    ...draft,
    middle: draft.middle.filter(({ id }) => id !== columnId),
    handoffs: omit(draft.handoffs, [columnId]),
  }
}

/** The request body for a save. The default workflow keeps its name. */
export function workflowInput(draft: WorkflowDraft, isDefault: boolean): IssueWorkflowInput {
  const targets = new Set(targetKeysOf(draft))
  return {
    ...(!isDefault && { name: draft.name.trim() }),
    description: draft.description.trim(),
    steps: activeColumns(draft).map((column) => {
      const status =
        'status_key' in column
          ? { status_key: column.status_key }
          : { new_status: { name: column.new_name, ...(column.category && { category: column.category }) } }
      const handoff = draft.handoffs[column.id]
      if (!handoff || handoff.handler.type === 'none') return status
      const { handler, instructions, next_status_key, back_status_key } = savedHandoff({
        status_key: columnKey(column),
        ...handoff,
      })
      return {
        ...status,
        handler,
        instructions,
        ...(next_status_key && targets.has(next_status_key) && { next_status_key }),
        ...(back_status_key && targets.has(back_status_key) && { back_status_key }),
      }
    }),
  }
}

/** The required status mapping, if the server refused a save because of it. */
export function mappingPlanFrom(error: unknown): WorkflowMappingPlan | undefined {
  if (!hasStatus(error, 409) || !isRecord(error.body)) return undefined
  const { code, plan } = error.body
  if (code !== 'workflow_status_mapping_required' || !isRecord(plan)) return undefined
  const { required = [], unchanged = [], total_issues = 0 } = plan as Partial<WorkflowMappingPlan>
  return { required, unchanged, total_issues }
}
