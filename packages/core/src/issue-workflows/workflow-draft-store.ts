import { createSharedDraftStore } from '../drafts/shared-draft-store.ts'
import { omit } from '../lib/omit.ts'
import { isRecord } from '../lib/is-record.ts'
import type { WorkflowDraft } from './workflow-draft.ts'

interface WorkflowDraftState {
  /** By workflow id, or by the template that a new workflow starts from. */
  drafts: Readonly<Record<string, WorkflowDraft>>
  keepDraft: (key: string, draft: WorkflowDraft) => void
  dropDraft: (key: string) => void
}

const isDraft = (value: unknown): value is WorkflowDraft =>
  isRecord(value) && typeof value['name'] === 'string' && Array.isArray(value['middle']) && isRecord(value['handoffs'])

/** Unsaved changes of workflows. They survive closing the page and restarting the application. */
export const useWorkflowDraftStore = createSharedDraftStore<WorkflowDraftState>(
  (set) => ({
    drafts: {},
    keepDraft: (key, draft) => set(({ drafts }) => ({ drafts: { ...drafts, [key]: draft } })),
    dropDraft: (key) => set(({ drafts }) => ({ drafts: omit(drafts, [key]) })),
  }),
  {
    storageKey: 'quorvel_workflow_drafts',
    keep: ({ drafts }) => drafts,
    receive: (parts, { drafts }) => {
      const next = { ...drafts }
      for (const [key, draft] of Object.entries(parts)) {
        if (isDraft(draft)) next[key] = draft
        else delete next[key]
      }
      return { drafts: next }
    },
  },
)
