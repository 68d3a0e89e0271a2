import { registerPendingText } from '@quorvel/core/drafts/pending-text.ts'
import { UnsavedTextKeeper } from '@quorvel/core/drafts/unsaved-text-keeper.ts'
import type { SharedTextState } from '@quorvel/core/drafts/unsaved-text-store.ts'
import type { LiveTarget } from './live-info.ts'

const KEEP_AFTER_MS = 1000

interface UnsentTextDependencies extends Pick<LiveTarget, 'docId' | 'kind'> {
  /** Returns the current Markdown. */
  read: () => string | undefined
  /** Returns the last saved text that it is based on. */
  readBase: () => string
  readShared: () => SharedTextState | undefined
  onKept: (isKept: boolean) => void
}

/** Keeps a local copy of a text that is edited live, until the server has confirmed all edits of this window. */
export class UnsentText {
  readonly #dependencies: UnsentTextDependencies
  readonly #keeper: UnsavedTextKeeper
  readonly #unregister: () => void
  #isWaiting = false
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(dependencies: UnsentTextDependencies) {
    this.#dependencies = dependencies
    const { kind, docId } = dependencies
    this.#keeper = new UnsavedTextKeeper(kind === 'issue' ? 'description' : 'document', docId)
    this.#unregister = registerPendingText(this.keep)
  }

  /**
   * Stores the text when the person pauses typing, unless the server has confirmed it by then. Storing a long text takes so long
   * that it would delay the next letters. Somebody who types faster than a distant server responds always has unconfirmed
   * edits.
   */
  edited(): void {
    this.#isWaiting = true
    this.#stopTimer()
    this.#timer = setTimeout(this.keep, KEEP_AFTER_MS)
  }

  readonly keep = (): void => {
    this.#stopTimer()
    const { read, readBase, readShared, onKept } = this.#dependencies
    const text = this.#isWaiting ? read() : undefined
    if (text === undefined) return
    this.#keeper.keep({ text, base: readBase(), shared: readShared() })
    onKept(true)
  }

  /** Call it when the server has confirmed all edits, or when a page has taken over the text. */
  drop(): void {
    this.#stopTimer()
    this.#isWaiting = false
    this.#keeper.drop()
    this.#dependencies.onKept(false)
  }

  /** Stores the current text a last time and stops. The stored copy is kept for the next page that opens the text. */
  end(): void {
    this.keep()
    this.#unregister()
    this.#keeper.leave()
  }

  #stopTimer(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
  }
}
