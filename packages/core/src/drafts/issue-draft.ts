import { PRIORITY_DISPLAY_ORDER } from '../issues/filters/dimensions.ts'
import { isRecord } from '../lib/is-record.ts'
import { ISSUE_PROPERTY_ACTOR_KINDS, type IssuePropertyActorKind } from '../types/actor.ts'
import type { IssuePriority } from '../types/issue.ts'
import { type DraftUpload, normalizeStoredUploads } from './draft-uploads.ts'

/** What both ways to create an issue have in common. */
export interface SharedIssueDraft {
  projectId?: string
  priority: IssuePriority
  /** A calendar day, YYYY-MM-DD. */
  dueDate: string | null
  attachments: DraftUpload[]
}

/** An issue written by hand. The dialog keeps further fields of its own here. */
export interface ManualIssueDraft {
  title: string
  description: string
  status: string
  startDate: string | null
  assigneeType?: IssuePropertyActorKind
  assigneeId?: string
  labelIds: string[]
  propertyValues: Record<string, unknown>
  [further: string]: unknown
}

/** An issue that an agent or a squad is asked to write. */
export interface AgentIssueDraft {
  prompt: string
  actorType?: 'agent' | 'squad'
  actorId?: string
}

export interface IssueDraft {
  shared: SharedIssueDraft
  manual: ManualIssueDraft
  agent: AgentIssueDraft
  /** The way that the dialog shows. */
  activeMode: 'manual' | 'agent'
}

/** New lists and records each time: no two drafts share one. */
export const emptyIssueDraft = (): IssueDraft => ({
  shared: { priority: 'none', dueDate: null, attachments: [] },
  manual: {
    title: '',
    description: '',
    status: 'todo',
    startDate: null,
    labelIds: [],
    propertyValues: {},
  },
  agent: { prompt: '' },
  activeMode: 'manual',
})

type Readers<Part> = { [Field in keyof Part]?: (stored: unknown) => Part[Field] | undefined }

const text = (stored: unknown) => (typeof stored === 'string' ? stored : undefined)
const texts = (stored: unknown) =>
  Array.isArray(stored) ? stored.filter((value) => typeof value === 'string') : undefined
const oneOf =
  <Known>(known: readonly Known[]) =>
  (stored: unknown) =>
    known.find((value) => value === stored)

const sharedReaders: Readers<SharedIssueDraft> = {
  projectId: text,
  priority: oneOf(PRIORITY_DISPLAY_ORDER),
  dueDate: text,
}
const manualReaders: Readers<ManualIssueDraft> = {
  title: text,
  description: text,
  status: text,
  startDate: text,
  assigneeType: oneOf(ISSUE_PROPERTY_ACTOR_KINDS),
  assigneeId: text,
  labelIds: texts,
  propertyValues: (stored) => (isRecord(stored) ? stored : undefined),
}
const agentReaders: Readers<AgentIssueDraft> = {
  prompt: text,
  actorType: oneOf(['agent', 'squad'] as const),
  actorId: text,
}

/** Lays what can be read of the stored part over an empty one. */
function readPart<Part extends object>(stored: unknown, empty: Part, readers: Readers<Part>): Part {
  const part = { ...empty } as Record<string, unknown>
  for (const [field, read] of Object.entries(readers) as [string, (value: unknown) => unknown][]) {
    const value = isRecord(stored) ? read(stored[field]) : undefined
    if (value !== undefined) part[field] = value
  }
  return part as Part
}

/** Once all fields lay side by side, and there was no way to ask an agent. */
const isFlat = (stored: Record<string, unknown>) =>
  !('manual' in stored || 'shared' in stored) &&
  ['title', 'status', 'labelIds', 'description'].some((field) => field in stored)

/** A whole draft from whatever was stored. Uploads that run in this page (`held`) go on in it. */
export function migrateDraft(raw: unknown, held: readonly DraftUpload[] = []): IssueDraft {
  const stored = isRecord(raw) ? raw : {}
  const empty = emptyIssueDraft()
  const { shared, manual, agent, activeMode } = isFlat(stored)
    ? { shared: stored, manual: stored, agent: undefined, activeMode: undefined }
    : stored
  const further = isFlat(stored) || !isRecord(manual) ? {} : manual
  return {
    shared: {
      ...readPart(shared, empty.shared, sharedReaders),
      attachments: normalizeStoredUploads(isRecord(shared) ? shared['attachments'] : undefined, held),
    },
    manual: { ...further, ...readPart(manual, empty.manual, manualReaders) },
    agent: readPart(agent, empty.agent, agentReaders),
    activeMode: activeMode === 'agent' ? 'agent' : 'manual',
  }
}

/** Deep equality of draft values. An absent field equals one that holds nothing. */
export function draftValuesEqual(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (typeof one !== 'object' || typeof other !== 'object' || one === null || other === null) return false
  if (Array.isArray(one) !== Array.isArray(other)) return false
  if (Array.isArray(one) && one.length !== (other as unknown[]).length) return false
  const [fields, others] = [one, other] as Record<string, unknown>[]
  return Object.keys({ ...one, ...other }).every((field) => draftValuesEqual(fields![field], others![field]))
}

/** Whether something would be lost with it. */
export const hasDraftContent = ({ shared, manual, agent }: IssueDraft): boolean =>
  manual.title !== '' ||
  manual.description !== '' ||
  agent.prompt !== '' ||
  Object.keys(manual.propertyValues).length > 0 ||
  shared.attachments.some(({ status }) => status !== 'failed')
