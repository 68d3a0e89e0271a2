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
  /** Numbers the isolated drafts of this window. Undefined while `draft` is the person's own. */
  isolation?: number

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
  /** Changes the draft of a dialog, which may no longer be in `draft`. See `openIssueDraft`. */
  changeDraft: (isolation: number | undefined, change: (held: IssueDraft) => IssueDraft) => void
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

let isolations = 0

/** Undefined for an isolated draft that has ended. */
const draftOf = ({ draft, isolatedDraftBackup, isolation: current }: IssueDraftState, isolation: number | undefined) =>
  isolation === current ? draft : isolation === undefined ? isolatedDraftBackup : undefined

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
                isolation: ++isolations,
                batchContinuationBaseline: undefined,
                draft: { ...freshDraft(state), activeMode: 'agent' },
              },
        ),
      endIsolatedDraft: () =>
        set(({ draft, isolatedDraftBackup }) => ({
          draft: isolatedDraftBackup ?? draft,
          isolatedDraftBackup: undefined,
          isolation: undefined,
          batchContinuationBaseline: undefined,
        })),
      changeDraft: (isolation, change) =>
        set((state) => {
          const held = draftOf(state, isolation)
          if (!held) return state
          return isolation === state.isolation ? { draft: change(held) } : { isolatedDraftBackup: change(held) }
        }),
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

/**
 * The current draft, for the dialog that edits it. An upload or a response can arrive after another draft has replaced it in the store; it
 * still changes the draft that it belongs to. An isolated draft that has ended takes no more changes.
 */
export function openIssueDraft() {
  const { isolation } = useIssueDraftStore.getState()
  const { changeDraft } = useIssueDraftStore.getState()
  const patchPart =
    <Part extends 'shared' | 'manual' | 'agent'>(part: Part) =>
    (patch: Partial<IssueDraft[Part]>) =>
      changeDraft(isolation, (held) => ({ ...held, [part]: { ...held[part], ...patch } }))
  return {
    get: (): IssueDraft => draftOf(useIssueDraftStore.getState(), isolation) ?? emptyIssueDraft(),
    setShared: patchPart('shared'),
    setManual: patchPart('manual'),
    setAgent: patchPart('agent'),
    clear() {
      const state = useIssueDraftStore.getState()
      if (isolation === state.isolation) state.clearDraft()
      else changeDraft(isolation, ({ activeMode }) => ({ ...freshDraft(state), activeMode }))
    },
  }
}

export type OpenIssueDraft = ReturnType<typeof openIssueDraft>
