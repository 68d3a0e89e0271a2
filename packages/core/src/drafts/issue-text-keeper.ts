import {
  type IssueTextDraft,
  type IssueTextField,
  issueTextKey,
  useIssueTextDraftStore,
} from './issue-text-draft-store.ts'
import { claimText } from './text-claims.ts'

/** Stores the unsaved title or description of an issue. Meanwhile, other windows don't touch the draft. */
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

  /** Call it when the text was saved or discarded. */
  drop(): void {
    if (!this.#release) return
    useIssueTextDraftStore.getState().drop(this.#issueId, this.#field)
    this.leave()
  }

  /** Keeps the draft for the next editor that opens the text. */
  leave(): void {
    this.#release?.()
    this.#release = undefined
  }
}
