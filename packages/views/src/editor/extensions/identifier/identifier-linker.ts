import type { PluginKey } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import type { LiveRef } from '../options.ts'
import { META_REMOVE, rangeStillPlainIdentifier, type PendingCandidates } from './identifier-candidates.ts'
import type { IssueIdentifierResolver, ResolvedIssue } from './issue-identifier-autolink.ts'

/** After "compositionend", input methods may still change the text for a moment. */
const COMPOSITION_REST_MS = 50

/** Loads the issues for typed identifiers, each once, and replaces the identifiers by mentions. */
export class IdentifierLinker {
  readonly #view: EditorView
  readonly #key: PluginKey<PendingCandidates>
  readonly #resolveRef: LiveRef<IssueIdentifierResolver | undefined>
  /** Loaded issues by identifier. Null if there is no such issue. */
  readonly #answers = new Map<string, ResolvedIssue | null>()
  readonly #asked = new Set<string>()
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(
    view: EditorView,
    key: PluginKey<PendingCandidates>,
    resolveRef: LiveRef<IssueIdentifierResolver | undefined>,
  ) {
    this.#view = view
    this.#key = key
    this.#resolveRef = resolveRef
  }

  update(): void {
    const resolve = this.#resolveRef.current
    const candidates = this.#key.getState(this.#view.state)?.candidates
    if (!resolve || !candidates) return
    for (const { identifier } of candidates) {
      if (this.#answers.has(identifier)) this.#schedule()
      else if (!this.#asked.has(identifier)) void this.#ask(identifier, resolve)
    }
  }

  destroy(): void {
    clearTimeout(this.#timer)
  }

  async #ask(identifier: string, resolve: IssueIdentifierResolver): Promise<void> {
    this.#asked.add(identifier)
    try {
      this.#answers.set(identifier, await resolve(identifier))
    } catch {
      // On failure the identifier stays plain text.
      this.#answers.set(identifier, null)
    }
    this.#schedule()
  }

  #schedule(delay = 0): void {
    if (this.#view.isDestroyed) return
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined
      // Changing the text would interrupt the input method.
      if (this.#view.composing) this.#schedule(COMPOSITION_REST_MS)
      else this.#apply()
    }, delay)
  }

  #apply(): void {
    const { state } = this.#view
    const settled = this.#key.getState(state)!.candidates.filter(({ identifier }) => this.#answers.has(identifier))
    if (settled.length === 0) return
    const { tr, schema } = state
    // Replaces from the end, so that earlier positions stay valid.
    for (const { identifier, from, to } of settled.toSorted((a, b) => b.from - a.from)) {
      const issue = this.#answers.get(identifier)
      if (issue && rangeStillPlainIdentifier(state, from, to, identifier)) {
        const attributes = { type: 'issue', id: issue.id, label: issue.identifier }
        tr.replaceWith(from, to, schema.node('mention', attributes, undefined, state.doc.nodeAt(from)!.marks))
      }
    }
    this.#view.dispatch(
      tr.setMeta(
        META_REMOVE,
        settled.map(({ key }) => key),
      ),
    )
  }
}
