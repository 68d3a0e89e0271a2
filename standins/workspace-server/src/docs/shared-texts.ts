import { createDocumentCodec } from '@quorvel/views/editor/schema/create-document-codec.ts'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { records, type Stored } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { insert } from '../engine/write.ts'
import { findLiveText, type LiveText } from './live-text.ts'

/**
 * The CRDT document of a text. It is created only once: merging two CRDT documents that were created from the same text would double the
 * text.
 */
interface StoredSharedText extends Stored {
  /** The `name` of the `LiveText`. */
  parent_id: string
  /** The encoded CRDT document in Base64. */
  state: string
}
const sharedTexts = records<StoredSharedText>('doc_shared_text')

const codec = createDocumentCodec()
export const markdownOf = (text: Doc): string => codec.ydocToMarkdown(text)

export function keepSharedText(store: Store, name: string, text: Doc): Uint8Array {
  const update = encodeStateAsUpdate(text)
  const state = Buffer.from(update).toString('base64')
  const held = sharedTexts.list(store, { parentId: name })[0]
  if (held) sharedTexts.update(store, { ...held, state, updated_at: store.now() }, held)
  else insert({ store }, sharedTexts, { parent_id: name, workspace_id: findLiveText(store, name)?.workspaceId, state })
  return update
}

export function sharedText(store: Store, { name, content }: LiveText): Uint8Array {
  const held = sharedTexts.list(store, { parentId: name })[0]
  if (held) return Buffer.from(held.state, 'base64')
  const text = codec.createYDoc(content)
  text.getMap('meta').set('epoch', store.newId())
  return keepSharedText(store, name, text)
}

/** Returns the id that a shared text got when it was created. Texts with different ids must not be merged. */
export function epochOf(text: Doc): string | undefined {
  const epoch: unknown = text.getMap('meta').get('epoch')
  return typeof epoch === 'string' ? epoch : undefined
}

/** The texts that are being edited live. */
export interface LiveTexts {
  find: (name: string) => Doc | undefined
  /** Saves pending edits immediately. */
  save: (name: string) => void
  /** Disconnects all clients of a text, so that they load it again. */
  reset: (name: string) => void
  /** False after edits were refused, until somebody has changed the text by a request. */
  canEdit: (text: LiveText) => boolean
}
const live = new WeakMap<Store, LiveTexts>()
export const registerLiveTexts = (store: Store, texts: LiveTexts): void => void live.set(store, texts)

export const canEditLive = (store: Store, text: LiveText): boolean => live.get(store)?.canEdit(text) ?? true
export const saveLiveText = (store: Store, name: string): void => live.get(store)?.save(name)

/**
 * Deletes the shared text, as if the server had been restored from a backup without it. When a client opens the text
 * again, a new one is created from the saved Markdown.
 */
export function resetSharedText(store: Store, name: string): void {
  saveLiveText(store, name)
  for (const held of sharedTexts.list(store, { parentId: name })) sharedTexts.remove(store, held)
  live.get(store)?.reset(name)
}

/** Applies a saved text to its shared text and the connected clients. Does nothing if the text was never edited live. */
export function adoptText(store: Store, name: string): void {
  const stored = findLiveText(store, name)
  const held = live.get(store)?.find(name)
  if (!stored || (!held && sharedTexts.list(store, { parentId: name }).length === 0)) return
  const text = held ?? new Doc()
  if (!held) applyUpdate(text, sharedText(store, stored))
  // Markdown doesn't keep spaces and empty lines at the end, which somebody may just have typed.
  if (markdownOf(text) === stored.content) return
  codec.applyJSON(text, codec.parse(stored.content), 'saved as a whole')
  keepSharedText(store, name, text)
}
