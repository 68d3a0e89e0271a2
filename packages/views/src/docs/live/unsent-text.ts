import { docDraftKey, keepDocBackup } from '@quorvel/core/docs/doc-draft-store.ts'
import { IssueTextKeeper } from '@quorvel/core/drafts/issue-text-keeper.ts'
import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import type { LiveTarget } from './live-info.ts'

const KEEP_AFTER_MS = 1000

interface UnsentTextDependencies extends Pick<LiveTarget, 'docId' | 'kind'> {
  /** Returns the current Markdown. */
  read: () => string | undefined
  /** Returns the last saved text that it is based on. */
  readBase: () => string
  onKept: (isKept: boolean) => void
}

/**
 * Stores a live text locally until the server has confirmed all edits of this window. Documents are stored as the backup of their draft,
 * descriptions of issues as their unsaved text.
 */
export class UnsentText {
  readonly #dependencies: UnsentTextDependencies
  readonly #ws = getCurrentWsId() ?? ''
  readonly #issue: IssueTextKeeper | undefined
  #backup: string | undefined
  #isWaiting = false
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(dependencies: UnsentTextDependencies) {
    this.#dependencies = dependencies
    const { kind, docId } = dependencies
    if (kind === 'issue') this.#issue = new IssueTextKeeper(docId, 'description')
  }

  edited(): void {
    this.#isWaiting = true
    this.#timer ??= setTimeout(this.keep, KEEP_AFTER_MS)
  }

  readonly keep = (): void => {
    this.#stopTimer()
    // The draft stores only hold the current workspace.
    if (!this.#isWaiting || getCurrentWsId() !== this.#ws) return
    const text = this.#dependencies.read()
    if (text === undefined) return
    if (this.#issue) this.#issue.keep({ text, base: this.#dependencies.readBase() })
    else this.#keepBackup(text)
    this.#dependencies.onKept(true)
  }

  /** Call it when the server has confirmed all edits, or when a page has taken over the text. */
  drop(): void {
    this.#stopTimer()
    this.#isWaiting = false
    if (this.#issue) this.#issue.drop()
    else if (this.#backup !== undefined) this.#keepBackup(undefined)
    this.#dependencies.onKept(false)
  }

  /** Leaves the stored text to the next page that opens it. */
  end(): void {
    this.keep()
    this.#issue?.leave()
  }

  #keepBackup(text: string | undefined): void {
    keepDocBackup(docDraftKey(this.#ws, this.#dependencies.docId), text, this.#backup)
    this.#backup = text
  }

  #stopTimer(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
  }
}
