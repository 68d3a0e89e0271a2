import { ISSUE_PROPERTY_ACTOR_KINDS, type IssuePropertyActorKind } from '../types/actor.ts'
import { draftValuesEqual, emptyIssueDraft, hasDraftContent, type IssueDraft, migrateDraft } from './issue-draft.ts'
import { createSharedDraftStore } from './shared-draft-store.ts'

interface IssueDraftState {
  draft: IssueDraft
  /** Who got the last issue that was written by hand. The next one begins with them. */
  lastAssigneeType?: IssuePropertyActorKind
  lastAssigneeId?: string
  /** The form as the issue before left it, when several are written in a row. */
  batchContinuationBaseline?: IssueDraft
  /** The person's own draft, while the dialog shows one that was made for them. */
  isolatedDraftBackup?: IssueDraft

  setShared: (patch: Partial<IssueDraft['shared']>) => void
  setManual: (patch: Partial<IssueDraft['manual']>) => void
  setAgent: (patch: Partial<IssueDraft['agent']>) => void
  setActiveMode: (mode: IssueDraft['activeMode']) => void
  /** Keeps the mode, and proposes the last assignee. */
  clearDraft: () => void
  setLastAssignee: (type?: IssuePropertyActorKind, id?: string) => void
  beginBatchContinuation: () => void
  endBatchContinuation: () => void
  /** Puts the person's own draft aside for one that must neither show nor replace it. */
  beginIsolatedDraft: () => void
  endIsolatedDraft: () => void
  /** Whether there is something that is worth coming back to. */
  hasDraft: () => boolean
}

type FormState = Pick<IssueDraftState, 'draft' | 'batchContinuationBaseline'>

/** The form still is as the issue before left it, and its status was never chosen for the next one. */
const isUntouched = ({ draft, batchContinuationBaseline: baseline }: FormState): boolean =>
  baseline !== undefined &&
  draftValuesEqual(draft.shared, baseline.shared) &&
  draftValuesEqual(draft.manual, baseline.manual)

/** A status is carried on within one row of issues, but not to another day. */
const withoutInheritedStatus = (state: FormState): IssueDraft =>
  isUntouched(state) && state.draft.manual.status !== 'todo'
    ? { ...state.draft, manual: { ...state.draft.manual, status: 'todo' } }
    : state.draft

function freshDraft({ lastAssigneeType, lastAssigneeId }: IssueDraftState): IssueDraft {
  const draft = emptyIssueDraft()
  if (!lastAssigneeType || !lastAssigneeId) return draft
  return { ...draft, manual: { ...draft.manual, assigneeType: lastAssigneeType, assigneeId: lastAssigneeId } }
}

/** What the dialog for a new issue holds, until the issue is created. */
export const useIssueDraftStore = createSharedDraftStore<IssueDraftState>(
  (set, get) => {
    const patchPart =
      <Part extends 'shared' | 'manual' | 'agent'>(part: Part) =>
      (patch: Partial<IssueDraft[Part]>) =>
        set(({ draft }) => ({ draft: { ...draft, [part]: { ...draft[part], ...patch } } }))

    return {
      draft: emptyIssueDraft(),
      setShared: patchPart('shared'),
      setManual: patchPart('manual'),
      setAgent: patchPart('agent'),
      setActiveMode: (activeMode) => set(({ draft }) => ({ draft: { ...draft, activeMode } })),
      clearDraft: () =>
        set((state) => ({
          draft: { ...freshDraft(state), activeMode: state.draft.activeMode },
          batchContinuationBaseline: undefined,
        })),
      setLastAssignee: (lastAssigneeType, lastAssigneeId) => set({ lastAssigneeType, lastAssigneeId }),
      beginBatchContinuation: () => set(({ draft }) => ({ batchContinuationBaseline: draft })),
      endBatchContinuation: () =>
        set((state) =>
          state.batchContinuationBaseline
            ? { draft: withoutInheritedStatus(state), batchContinuationBaseline: undefined }
            : state,
        ),
      beginIsolatedDraft: () =>
        set((state) =>
          state.isolatedDraftBackup
            ? state
            : {
                isolatedDraftBackup: withoutInheritedStatus(state),
                batchContinuationBaseline: undefined,
                draft: { ...freshDraft(state), activeMode: 'agent' },
              },
        ),
      endIsolatedDraft: () =>
        set(({ draft, isolatedDraftBackup }) => ({
          draft: isolatedDraftBackup ?? draft,
          isolatedDraftBackup: undefined,
          batchContinuationBaseline: undefined,
        })),
      hasDraft: () => {
        const state = get()
        const isChanged = state.batchContinuationBaseline !== undefined && !isUntouched(state)
        return isChanged || hasDraftContent(state.draft)
      },
    }
  },
  {
    storageKey: 'quorvel_issue_draft',
    keep: (state) => ({
      draft: state.isolatedDraftBackup ?? withoutInheritedStatus(state),
      lastAssigneeType: state.lastAssigneeType,
      lastAssigneeId: state.lastAssigneeId,
    }),
    receive: (parts, { draft, isolatedDraftBackup }) => {
      const own = isolatedDraftBackup ?? draft
      const { lastAssigneeType: type, lastAssigneeId: id } = parts
      return {
        ...('draft' in parts && {
          [isolatedDraftBackup ? 'isolatedDraftBackup' : 'draft']: migrateDraft(parts['draft'], own.shared.attachments),
          batchContinuationBaseline: undefined,
        }),
        ...('lastAssigneeType' in parts && {
          lastAssigneeType: ISSUE_PROPERTY_ACTOR_KINDS.find((known) => known === type),
        }),
        ...('lastAssigneeId' in parts && { lastAssigneeId: typeof id === 'string' ? id : undefined }),
      }
    },
  },
)
