import { generateUUID } from '../lib/generate-uuid.ts'
import { claimText } from './text-claims.ts'
import { type TextField, type UnsavedText, unsavedTextKey, useUnsavedTextStore } from './unsaved-text-store.ts'

/**
 * Stores the unsaved text of one editor. Every editor has its own entry, so that two windows never overwrite each
 * other's text, and other windows leave the entry alone while the editor exists.
 */
export class UnsavedTextKeeper {
  readonly #getState = useUnsavedTextStore.here()
  readonly #key: string
  #release: (() => void) | undefined

  constructor(field: TextField, id: string) {
    this.#key = `${unsavedTextKey(field, id)}:${generateUUID()}`
  }

  keep(text: UnsavedText): void {
    this.#release ??= claimText(this.#key)
    this.#getState().keep(this.#key, { ...text, keptAt: Date.now() })
  }

  /** Deletes the stored text. Call it when the text was saved or discarded. */
  drop(): void {
    if (!this.#release) return
    this.#getState().drop(this.#key)
    this.leave()
  }

  /** Keeps the stored text, and lets the next editor that opens take it over. */
  leave(): void {
    this.#release?.()
    this.#release = undefined
  }
}
