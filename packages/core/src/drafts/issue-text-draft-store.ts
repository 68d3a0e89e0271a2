import { isRecord } from '../lib/is-record.ts'
import { createSharedDraftStore, type DraftParts } from './shared-draft-store.ts'

export type IssueTextField = 'title' | 'description'

export interface IssueTextDraft {
  text: string
  /** The server's text when editing started, to detect changes by others. */
  base: string
}

interface IssueTextDrafts {
  drafts: Readonly<Record<string, IssueTextDraft>>
  keep: (issueId: string, field: IssueTextField, draft: IssueTextDraft) => void
  drop: (issueId: string, field: IssueTextField) => void
  read: (issueId: string, field: IssueTextField) => IssueTextDraft | undefined
}

export const issueTextKey = (issueId: string, field: IssueTextField): string => `${field}:${issueId}`

const isDraft = (value: unknown): value is IssueTextDraft =>
  isRecord(value) && typeof value['text'] === 'string' && typeof value['base'] === 'string'

/** Edited titles and descriptions that the server hasn't saved yet. They survive a reload, a crash and lost connections. */
export const useIssueTextDraftStore = createSharedDraftStore<IssueTextDrafts>(
  (set, get) => ({
    drafts: {},
    keep: (issueId, field, draft) =>
      set(({ drafts }) => ({ drafts: { ...drafts, [issueTextKey(issueId, field)]: draft } })),
    drop: (issueId, field) =>
      set((state) => {
        const { [issueTextKey(issueId, field)]: dropped, ...drafts } = state.drafts
        return dropped ? { drafts } : state
      }),
    read: (issueId, field) => get().drafts[issueTextKey(issueId, field)],
  }),
  {
    storageKey: 'quorvel_issue_text_drafts',
    field: 'drafts',
    keep: ({ drafts }) => drafts,
    receive: (parts: DraftParts, { drafts }) => {
      const next = Object.entries({ ...drafts, ...parts }).filter(([, draft]) => isDraft(draft))
      return { drafts: Object.fromEntries(next) as IssueTextDrafts['drafts'] }
    },
  },
)
