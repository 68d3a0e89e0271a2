import { PRIORITY_DISPLAY_ORDER } from '../issues/filters/dimensions.ts'
import { isRecord, recordOf } from '../lib/is-record.ts'
import { ISSUE_PROPERTY_ACTOR_KINDS, type IssuePropertyActorKind } from '../types/actor.ts'
import type { IssuePriority } from '../types/issue.ts'
import { type DraftUpload, normalizeStoredUploads } from './draft-uploads.ts'

export { isSameValue as draftValuesEqual } from '../lib/is-same-value.ts'

/** The fields that both modes of the dialog share. */
export interface SharedIssueDraft {
  projectId?: string
  priority: IssuePriority
  /** A calendar day, YYYY-MM-DD. */
  dueDate: string | null
  attachments: DraftUpload[]
  /** The texts of both modes when one was last carried over to the other. */
  carriedTexts?: string[]
}

/** The form for creating an issue by hand. The dialog may store additional fields in it. */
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

/** The prompt for an agent or squad that creates the issue. */
export interface AgentIssueDraft {
  prompt: string
  actorType?: 'agent' | 'squad'
  actorId?: string
}

export interface IssueDraft {
  shared: SharedIssueDraft
  manual: ManualIssueDraft
  agent: AgentIssueDraft
  /** The mode that the dialog is in. */
  activeMode: 'manual' | 'agent'
}

/** Creates new arrays and objects on each call, so that drafts never share them. */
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
  carriedTexts: texts,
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

/** Reads the valid fields of a stored part. All others get the value from `empty`. */
function readPart<Part extends object>(stored: unknown, empty: Part, readers: Readers<Part>): Part {
  const part = { ...empty } as Record<string, unknown>
  for (const [field, read] of Object.entries(readers) as [string, (value: unknown) => unknown][]) {
    const value = isRecord(stored) ? read(stored[field]) : undefined
    if (value !== undefined) part[field] = value
  }
  return part as Part
}

/** Whether the draft has the format of older versions: all fields on one level, and no agent mode. */
const isFlat = (stored: Record<string, unknown>) =>
  !('manual' in stored || 'shared' in stored) &&
  ['title', 'status', 'labelIds', 'description'].some((field) => field in stored)

/**
 * Converts a stored draft of any version. `held` has the draft's uploads in memory, of which the running ones are kept.
 */
export function migrateDraft(raw: unknown, held: readonly DraftUpload[] = []): IssueDraft {
  const stored = recordOf(raw)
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

/** Whether discarding the draft would lose the user's input. */
export const hasDraftContent = ({ shared, manual, agent }: IssueDraft): boolean =>
  manual.title !== '' ||
  manual.description !== '' ||
  agent.prompt !== '' ||
  Object.keys(manual.propertyValues).length > 0 ||
  shared.attachments.some(({ status }) => status !== 'failed')
