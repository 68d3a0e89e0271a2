import { normalized } from './edited-content.ts'

/** The text of a document or issue description as the server has saved it. */
export interface SavedCopy {
  content: string
  /** The revision of the document. Undefined for descriptions of issues. */
  revision?: number | undefined
  /** The revision of `content`. It is older than `revision` after events, which don't include the text. */
  contentRevision?: number | undefined
}

/**
 * Tells which saved version a live text includes. The text can be saved as a change of that version, without reverting
 * edits by others.
 */
export class TextBase {
  /** The latest saved version, if the page has reported one. */
  latest: SavedCopy | undefined
  #included: SavedCopy | undefined
  readonly #readSeed: () => string | undefined

  /** `readSeed` returns the text that the session has started with. Only called when it is needed, because it is slow. */
  constructor(readSeed: () => string | undefined) {
    this.#readSeed = readSeed
  }

  /** The last saved version that the text includes, if known. */
  get included(): SavedCopy | undefined {
    if (this.#included || !this.latest) return this.#included
    const seed = this.#readSeed()
    return seed !== undefined && seed === normalized(this.latest.content)
      ? { ...this.latest, revision: this.latest.contentRevision }
      : undefined
  }

  /** The text that the edits are based on. */
  get text(): string {
    return this.included?.content ?? this.#readSeed() ?? ''
  }

  saved(copy: SavedCopy): void {
    this.latest = copy
  }

  /**
   * A synced session has received a message. Messages arrive in order, so the text includes every version that was saved
   * before it.
   */
  received(): void {
    this.#included = this.latest
  }
}
