import {
  type IssueTextDraft,
  type IssueTextField,
  issueTextKey,
  useIssueTextDraftStore,
} from './issue-text-draft-store.ts'
import { claimText } from './text-claims.ts'

/** Stores one editor's unsaved text of an issue. While it does, other windows leave the draft to this one. */
export class IssueTextKeeper {
  readonly #issueId: string
  readonly #field: IssueTextField
  #release: (() => void) | undefined

  constructor(issueId: string, field: IssueTextField) {
    this.#issueId = issueId
    this.#field = field
  }

  keep({ text, base }: IssueTextDraft): void {
    this.#release ??= claimText(issueTextKey(this.#issueId, this.#field))
    useIssueTextDraftStore.getState().keep(this.#issueId, this.#field, { text, base })
  }

  /** The server has the text, or the person gave it up. */
  drop(): void {
    if (!this.#release) return
    useIssueTextDraftStore.getState().drop(this.#issueId, this.#field)
    this.leave()
  }

  /** Leaves the draft to the next editor that opens the text. */
  leave(): void {
    this.#release?.()
    this.#release = undefined
  }
}
