import { errorCode } from '@quorvel/core/api/error-code.ts'

export interface TextDraft {
  text: string
  /** The server's text that was changed. */
  base: string
  attachmentIds?: readonly string[]
}

/** "conflict": somebody else has changed the text as well. The person's words stay where they are until they choose. */
export type TextProblem = 'failed' | 'conflict'

export interface TextSavesState {
  /** Words that the server doesn't have yet. */
  unsaved: string | null
  problem: TextProblem | null
}

export interface TextSavesDependencies {
  /** The text as the server is known to have it. Not asked while one is being saved. */
  read: () => string
  /** Answers the text as the server has it from now on. */
  send: (draft: TextDraft) => Promise<string>
  /** Keeps what isn't saved beyond the page; null once there is nothing left. */
  remember: (draft: TextDraft | null) => void
}

const settled: TextSavesState = { unsaved: null, problem: null }
/** An editor knows texts without the space around them. */
const nameOf = (text: string) => text.trim()

/** Saves a text that is written while it is being saved: one request at a time, and of what waits meanwhile only the newest. */
export class TextSaves {
  readonly #dependencies: TextSavesDependencies
  readonly #listeners = new Set<() => void>()
  /**
   * The server's text behind each text that an editor may name as its base. An editor isn't told of every save, and one that
   * was opened over unsaved words names those.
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

  /** To be called whenever the server's text has changed, whoever wrote it. */
  look(): void {
    if (this.#isSending) return
    const text = this.#dependencies.read()
    // The same words have arrived by another way.
    if (this.#draft && nameOf(this.#draft.text) === nameOf(text)) this.#settle()
    // The echo of a save: whoever types on may still name the text before it.
    if (this.#draft || text === this.#serverText) return
    this.#serverText = text
    this.#bases = new Map([[nameOf(text), text]])
  }

  add(draft: TextDraft): void {
    const name = nameOf(draft.base)
    const unsaved = this.#draft && nameOf(this.#draft.text) === name ? this.#draft.base : undefined
    const base = this.#bases.get(name) ?? unsaved ?? draft.base
    this.#bases.set(name, base)
    this.#draft = { ...draft, base }
    this.#dependencies.remember(this.#draft)
    if (this.#isSending) this.#hasMore = true
    const waitsForChoice = this.#state.problem === 'conflict' && base !== this.#dependencies.read()
    if (this.#isSending || waitsForChoice) this.#tell(this.#state.problem)
    else void this.#save(this.#draft)
  }

  /** Sends what could not be sent before, unless the person has to choose first. Bound, so that it can be a listener. */
  readonly retry = (): void => {
    if (this.#draft && !this.#isSending && this.#state.problem === 'failed') void this.#save(this.#draft)
  }

  /** Saves the person's words over whatever the server has by now. */
  keepMine(): void {
    if (this.#draft && !this.#isSending) void this.#save({ ...this.#draft, base: this.#dependencies.read() })
  }

  /** Gives the person's words up. */
  takeTheirs(): void {
    if (!this.#isSending) this.#settle()
  }

  async #save(draft: TextDraft): Promise<void> {
    this.#isSending = true
    this.#hasMore = false
    this.#tell(null)
    try {
      const text = await this.#dependencies.send(draft)
      this.#isSending = false
      this.#serverText = text
      for (const name of [...this.#bases.keys(), nameOf(draft.base), nameOf(draft.text), nameOf(text)])
        this.#bases.set(name, text)
      if (this.#hasMore) void this.#save({ ...this.#draft!, base: text })
      else this.#settle()
    } catch (error) {
      this.#isSending = false
      this.#tell(errorCode(error) === 'revision_conflict' ? 'conflict' : 'failed')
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
