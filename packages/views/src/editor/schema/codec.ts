import type { JSONContent } from '@tiptap/core'
import type { Node, Schema } from '@tiptap/pm/model'
import type { Doc } from 'yjs'

/** The name of the shared document's fragment that contains the text. */
export const COLLAB_FIELD = 'default'

export interface DocumentCodecOptions {
  /** The host name for uploaded files, which the server announces. It is needed to recognise old links to files. */
  cdnDomain?: string
}

/** Converts between stored Markdown, the editor's JSON and shared documents. It has no state. */
export interface DocumentCodec {
  schema: Schema
  parse: (markdown: string) => JSONContent
  serialize: (json: JSONContent) => string
  /** Doesn't validate the document, so it also accepts one that violates the schema. */
  toNode: (json: JSONContent) => Node
  createYDoc: (markdown: string) => Doc
  ydocToJSON: (shared: Doc) => JSONContent
  ydocToMarkdown: (shared: Doc) => string
  /** Changes only the differences, in a single transaction with this `origin`. */
  applyJSON: (shared: Doc, json: JSONContent, origin: unknown) => void
}
