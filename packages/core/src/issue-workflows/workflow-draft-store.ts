import type { IssueWorkflow } from '../api/endpoints/workflows.ts'
import { mergeEdit } from '../drafts/merge-edit.ts'
import { createSharedDraftStore } from '../drafts/shared-draft-store.ts'
import { isRecord } from '../lib/is-record.ts'
import { isSameValue } from '../lib/is-same-value.ts'
import { omit } from '../lib/omit.ts'
import { draftFrom, type WorkflowDraft } from './workflow-draft.ts'

export interface KeptWorkflowDraft {
  draft: WorkflowDraft
  /** The saved workflow that the draft started from. Undefined for a new workflow. */
  base?: WorkflowDraft | undefined
}

/**
 * Applies a kept draft to the workflow as it is saved now. A column stays if one person removes it while another edits
 * who is assigned there.
 */
export function draftOnSaved({ draft, base }: KeptWorkflowDraft, saved: WorkflowDraft): WorkflowDraft {
  if (!base) return draft
  const merged = mergeEdit(base, draft, saved)
  const placed = new Set(merged.middle.map(({ id }) => id))
  const edited = [...draft.middle, ...saved.middle].filter(({ id }) => !placed.has(id) && merged.handoffs[id])
  return edited.length > 0 ? { ...merged, middle: [...merged.middle, ...edited] } : merged
}

interface WorkflowDraftState {
  /** By workflow id, or by the template that a new workflow starts from. */
  drafts: Readonly<Record<string, KeptWorkflowDraft>>
  keepDraft: (key: string, kept: KeptWorkflowDraft) => void
  dropDraft: (key: string) => void
}

const isDraft = (value: unknown): value is WorkflowDraft =>
  isRecord(value) && typeof value['name'] === 'string' && Array.isArray(value['middle']) && isRecord(value['handoffs'])

const isKeptDraft = (value: unknown): value is KeptWorkflowDraft =>
  isRecord(value) && isDraft(value['draft']) && (value['base'] === undefined || isDraft(value['base']))

/** Unsaved changes of workflows. They survive closing the page and restarting the application. */
export const useWorkflowDraftStore = createSharedDraftStore<WorkflowDraftState>(
  (set) => ({
    drafts: {},
    keepDraft: (key, kept) => set(({ drafts }) => ({ drafts: { ...drafts, [key]: kept } })),
    dropDraft: (key) => set(({ drafts }) => ({ drafts: omit(drafts, [key]) })),
  }),
  {
    storageKey: 'quorvel_workflow_drafts',
    keep: ({ drafts }) => drafts,
    receive: (parts, { drafts }) => {
      const stored = Object.entries(parts).filter((part): part is [string, KeptWorkflowDraft] => isKeptDraft(part[1]))
      return { drafts: { ...omit(drafts, Object.keys(parts)), ...Object.fromEntries(stored) } }
    },
  },
)

/**
 * Removes a draft after it was saved. `sent` is the draft as it was when the request started. Changes made during the
 * request stay, as a draft of the saved workflow.
 */
export function dropSavedDraft(
  { drafts, dropDraft, keepDraft }: WorkflowDraftState,
  key: string,
  sent: KeptWorkflowDraft | undefined,
  saved: IssueWorkflow,
): void {
  const latest = drafts[key]
  const hasMore = !isSameValue(latest, sent)
  if (!latest || (hasMore && !saved.id)) return
  dropDraft(key)
  const base = draftFrom(saved)
  if (hasMore) keepDraft(saved.id, { draft: draftOnSaved(latest, base), base })
}
