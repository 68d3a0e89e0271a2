import { docDraftKey, keepDocBackup } from '@quorvel/core/docs/doc-draft-store.ts'
import { IssueTextKeeper } from '@quorvel/core/drafts/issue-text-keeper.ts'
import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import type { LiveTarget } from './live-info.ts'

const KEEP_AFTER_MS = 1000

interface UnsentTextDependencies extends Pick<LiveTarget, 'docId' | 'kind'> {
  /** The text as it is now, in Markdown. */
  read: () => string | undefined
  /** The last saved text that it contains. */
  readBase: () => string
  onKept: (isKept: boolean) => void
}

/**
 * Stores a live text on this machine while the server hasn't confirmed what was typed into it: a document as a backup beside its draft, the
 * description of an issue as its unsaved text.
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

  /** To be called for each change that is made here. */
  edited(): void {
    this.#isWaiting = true
    this.#timer ??= setTimeout(this.keep, KEEP_AFTER_MS)
  }

  readonly keep = (): void => {
    this.#stopTimer()
    // The stores hold the drafts of the current workspace.
    if (!this.#isWaiting || getCurrentWsId() !== this.#ws) return
    const text = this.#dependencies.read()
    if (text === undefined) return
    if (this.#issue) this.#issue.keep({ text, base: this.#dependencies.readBase() })
    else this.#keepBackup(text)
    this.#dependencies.onKept(true)
  }

  /** The server has it all, or a page goes on with the text. */
  drop(): void {
    this.#stopTimer()
    this.#isWaiting = false
    if (this.#issue) this.#issue.drop()
    else if (this.#backup !== undefined) this.#keepBackup(undefined)
    this.#dependencies.onKept(false)
  }

  /** Leaves what is still unsent to the next page that opens the text. */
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
