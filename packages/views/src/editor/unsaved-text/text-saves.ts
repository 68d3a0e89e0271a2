import { errorCode } from '@quorvel/core/api/error-code.ts'

export interface TextDraft {
  text: string
  /** The server's text that the change is based on. */
  base: string
  attachmentIds?: readonly string[]
}

/** "conflict" means that another user has changed the text as well. The user must then choose a version. */
export type TextProblem = 'failed' | 'conflict'

export interface TextSavesState {
  /** Text that hasn't been saved yet. */
  unsaved: string | null
  problem: TextProblem | null
}

export interface TextSavesDependencies {
  /** The last known text of the server. Not called while a save is running. */
  read: () => string
  /** Resolves to the server's new text. */
  send: (draft: TextDraft) => Promise<string>
  /** Stores unsaved text, so that it outlives the page. Null removes it. */
  remember: (draft: TextDraft | null) => void
}

/** Thrown by `send` when the server's text isn't the one that the change is based on. */
export class TextConflict extends Error {}

const isConflict = (error: unknown) => error instanceof TextConflict || errorCode(error) === 'revision_conflict'

const settled: TextSavesState = { unsaved: null, problem: null }
/** Ignores surrounding white space, because editors remove it. */
const nameOf = (text: string) => text.trim()
export const isSameText = (one: string, other: string): boolean => nameOf(one) === nameOf(other)

/** Saves a text that keeps changing. Sends one request at a time, and skips all waiting versions but the newest. */
export class TextSaves {
  readonly #dependencies: TextSavesDependencies
  readonly #listeners = new Set<() => void>()
  /**
   * Maps each text that an editor can name as its base to the server's text. An editor doesn't learn of every save, and one that was
   * opened with unsaved text names that text.
   */
  #bases = new Map<string, string>()
  #serverText: string | undefined
  #draft: TextDraft | null = null
  #isSending = false
  #hasMore = false
  #state = settled

  constructor(dependencies: TextSavesDependencies) {
    this.#dependencies = dependencies
    this.look()
  }

  readonly getState = (): TextSavesState => this.#state
  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  /** Must be called whenever the server's text has changed, including by this person. */
  look(): void {
    if (this.#isSending) return
    const text = this.#dependencies.read()
    // The server already has the same text.
    if (this.#draft && isSameText(this.#draft.text, text)) this.#settle()
    // The known bases are replaced only if somebody else has changed the text. After a save from this window, an editor that is being typed
    // in can still name an older text as its base.
    if (this.#draft || text === this.#serverText) return
    this.#serverText = text
    this.#bases = new Map([[nameOf(text), text]])
  }

  add(draft: TextDraft): void {
    const name = nameOf(draft.base)
    const unsaved = this.#draft && nameOf(this.#draft.text) === name ? this.#draft.base : undefined
    const base = this.#bases.get(name) ?? unsaved ?? draft.base
    this.#bases.set(name, base)
    this.#replaceDraft({ ...draft, base })
    if (this.#isSending) this.#hasMore = true
    const waitsForChoice = this.#state.problem === 'conflict' && base !== this.#dependencies.read()
    if (this.#isSending || waitsForChoice) this.#tell(this.#state.problem)
    else void this.#save()
  }

  /** Stores a text locally while it is being typed, without sending it to the server. Null removes the stored text. */
  hold(draft: TextDraft | null): void {
    if (!this.#draft) this.#dependencies.remember(draft)
  }

  /** Retries a failed save, unless the person has to resolve a conflict first. Bound, so that it can be used as a listener. */
  readonly retry = (): void => {
    if (this.#draft && !this.#isSending && this.#state.problem === 'failed') void this.#save()
  }

  /** Overwrites the server's text with the person's text. */
  keepMine(): void {
    if (!this.#draft || this.#isSending) return
    this.#replaceDraft({ ...this.#draft, base: this.#dependencies.read() })
    void this.#save()
  }

  /** Discards the person's text. */
  takeTheirs(): void {
    if (!this.#isSending) this.#settle()
  }

  #replaceDraft(draft: TextDraft): void {
    this.#draft = draft
    this.#dependencies.remember(draft)
  }

  async #save(): Promise<void> {
    const draft = this.#draft!
    this.#isSending = true
    this.#hasMore = false
    this.#tell(null)
    try {
      const text = await this.#dependencies.send(draft)
      this.#isSending = false
      this.#serverText = text
      for (const name of [...this.#bases.keys(), nameOf(draft.base), nameOf(draft.text), nameOf(text)])
        this.#bases.set(name, text)
      if (this.#hasMore) {
        this.#replaceDraft({ ...this.#draft!, base: text })
        void this.#save()
      } else this.#settle()
    } catch (error) {
      this.#isSending = false
      this.#tell(isConflict(error) ? 'conflict' : 'failed')
      this.look()
    }
  }

  #settle(): void {
    this.#draft = null
    this.#dependencies.remember(null)
    this.#tell(null)
  }

  #tell(problem: TextProblem | null): void {
    const unsaved = this.#draft?.text ?? null
    if (unsaved === this.#state.unsaved && problem === this.#state.problem) return
    this.#state = unsaved === null ? settled : { unsaved, problem }
    for (const listener of this.#listeners) listener()
  }
}
