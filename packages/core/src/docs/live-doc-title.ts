import type { QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { Doc } from '../api/endpoints/docs.ts'
import { writeEntry } from '../cache/entries.ts'
import { registerPendingText } from '../drafts/pending-text.ts'
import { UnsavedTextKeeper } from '../drafts/unsaved-text-keeper.ts'
import { docKeys } from './doc-data.ts'

const SAVE_DELAY_MS = 600

export interface LiveDocTitleView {
  value: string
  failed: boolean
}

/** The title of a live document. It is saved separately, so that renaming doesn't affect the shared text. */
export class LiveDocTitle {
  readonly #cache: QueryClient
  readonly #ws: string
  readonly #here = api.here()
  readonly #listeners = new Set<() => void>()
  readonly #keeper: UnsavedTextKeeper
  #doc: Doc
  #enabled = false
  #isOpen = false
  #typed: string | undefined
  /** True from the first change until the title field loses focus. */
  #isEditing = false
  /** The title when editing began, then the last one that this field has saved. Changes by others don't affect it. */
  #saved: string | undefined
  #attempts = 0
  #isSending = false
  #timer: ReturnType<typeof setTimeout> | undefined
  #view: LiveDocTitleView

  constructor(cache: QueryClient, ws: string, doc: Doc) {
    this.#cache = cache
    this.#ws = ws
    this.#doc = doc
    this.#keeper = new UnsavedTextKeeper('title', doc.id)
    this.#view = { value: doc.title, failed: false }
  }

  getView = (): LiveDocTitleView => this.#view

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  /** Call this when the page mounts or is shown again, and the returned function when it unmounts or is hidden. */
  open = (): (() => void) => {
    this.#isOpen = true
    this.#store()
    const unregister = registerPendingText(() => void this.send())
    return () => {
      this.#isOpen = false
      unregister()
      // If saving fails, the typed title stays stored for the next page that opens the document.
      void this.send().then(() => this.#isOpen || this.#keeper.leave())
    }
  }

  /** A title that is typed while the document still connects is saved once `enabled` is true. */
  follow(doc: Doc, enabled: boolean): void {
    const isRenamed = doc.title !== this.#doc.title
    const isNew = isRenamed || enabled !== this.#enabled
    this.#doc = doc
    this.#enabled = enabled
    // Somebody else has renamed the document. The field must show that, or the next letter typed would undo it.
    if (isRenamed && doc.title !== this.#saved) this.#endUnchanged()
    if (isNew) this.#schedule()
    this.#show()
  }

  change = (title: string): void => {
    this.#typed = title
    // Without this, a title that was changed back would count as an edit as soon as somebody else renames the document.
    this.#saved ??= this.#doc.title
    this.#isEditing = true
    this.#store()
    this.#schedule()
    this.#show()
  }

  /** Saves the title. Afterwards the field shows the document's title again, including changes by others. */
  blur = (): void => {
    this.#isEditing = false
    void this.send()
    this.#endUnchanged()
  }

  /** Ends the edit. Returns the typed title, or undefined if it equals the saved one. */
  take = (): string | undefined => {
    const typed = this.#typed === this.#saved ? undefined : this.#typed
    this.#typed = undefined
    this.#saved = undefined
    this.#keeper.drop()
    this.#show()
    return typed
  }

  send = async (): Promise<void> => {
    clearTimeout(this.#timer)
    const title = this.#typed
    if (!this.#enabled || !this.#isPending || title === undefined) return
    this.#attempts += 1
    const attempt = this.#attempts
    this.#isSending = true
    try {
      const { id, revision: baseRevision } = this.#doc
      const doc = await this.#here.updateDoc(id, { baseRevision, title })
      if (attempt !== this.#attempts) return
      this.#isSending = false
      this.#saved = doc.title
      if (this.#typed === title) this.#keeper.drop()
      writeEntry(this.#cache, docKeys.detail(this.#ws, doc.id), doc)
      this.#show(false)
      // While the title was being saved, it can have been changed back to the one before. That one must be saved, too.
      if (this.#typed !== title) return this.#schedule()
      if (this.#isEditing) return
      // The field has lost focus, so it follows the document again. The page passes on the saved document only when it
      // renders.
      if (doc.revision > this.#doc.revision) this.#doc = doc
      this.take()
    } catch {
      if (attempt !== this.#attempts) return
      this.#isSending = false
      this.#show(true)
      if (!this.#isEditing) this.#endUnchanged()
    }
  }

  /** Ends the edit if there is nothing left to save. That isn't known while a request is running. */
  #endUnchanged(): void {
    if (this.#typed !== undefined && !this.#isPending && !this.#isSending) this.take()
  }

  get #isPending(): boolean {
    return this.#typed !== undefined && this.#typed.trim() !== this.#saved
  }

  /** Stores the title until it is saved. */
  #store(): void {
    if (this.#typed !== undefined && this.#isPending) this.#keeper.keep({ text: this.#typed, base: this.#doc.title })
    else this.#keeper.drop()
  }

  #schedule(): void {
    clearTimeout(this.#timer)
    if (this.#enabled && this.#isPending) this.#timer = setTimeout(this.send, SAVE_DELAY_MS)
  }

  #show(hasFailed = this.#view.failed): void {
    const value = this.#typed ?? this.#doc.title
    const failed = hasFailed && this.#isPending
    if (value === this.#view.value && failed === this.#view.failed) return
    this.#view = { value, failed }
    for (const listener of this.#listeners) listener()
  }
}
