import { createDocumentCodec } from '@quorvel/views/editor/schema/create-document-codec.ts'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { records, type Stored } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { insert } from '../engine/write.ts'
import { docs, type StoredDoc } from './docs.ts'

/**
 * A document's text in the form in which several people write it. It is made once: a second one from the same words would count as other
 * words, and whoever holds the first would see everything twice.
 */
interface StoredSharedText extends Stored {
  parent_id: string
  /** In Base64. */
  state: string
}
const sharedTexts = records<StoredSharedText>('doc_shared_text')

const codec = createDocumentCodec()
export const markdownOf = (text: Doc): string => codec.ydocToMarkdown(text)

export function keepSharedText(store: Store, docId: string, text: Doc): Uint8Array {
  const update = encodeStateAsUpdate(text)
  const state = Buffer.from(update).toString('base64')
  const held = sharedTexts.list(store, { parentId: docId })[0]
  if (held) sharedTexts.update(store, { ...held, state, updated_at: store.now() }, held)
  else insert({ store }, sharedTexts, { parent_id: docId, workspace_id: docs.find(store, docId)?.workspace_id, state })
  return update
}

export function sharedText(store: Store, { id, content }: StoredDoc): Uint8Array {
  const held = sharedTexts.list(store, { parentId: id })[0]
  return held ? Buffer.from(held.state, 'base64') : keepSharedText(store, id, codec.createYDoc(content))
}

/** The texts that people are writing at the moment. */
export interface LiveTexts {
  find: (docId: string) => Doc | undefined
  /** Stores what was typed since it was last stored. */
  save: (docId: string) => void
}
const live = new WeakMap<Store, LiveTexts>()
export const registerLiveTexts = (store: Store, texts: LiveTexts): void => void live.set(store, texts)

export const saveLiveText = (store: Store, docId: string): void => live.get(store)?.save(docId)

/** Carries a text that was saved as a whole to those who write it together. */
export function adoptText(store: Store, doc: StoredDoc): void {
  let text = live.get(store)?.find(doc.id)
  if (!text) {
    text = new Doc()
    applyUpdate(text, sharedText(store, doc))
  }
  codec.applyJSON(text, codec.parse(doc.content), 'saved as a whole')
  keepSharedText(store, doc.id, text)
}
