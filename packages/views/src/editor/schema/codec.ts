import type { JSONContent } from '@tiptap/core'
import type { Node, Schema } from '@tiptap/pm/model'
import type { Doc } from 'yjs'

/** The fragment of a shared document that holds its text. */
export const COLLAB_FIELD = 'default'

export interface DocumentCodecOptions {
  /** The host of uploaded files, as the server announces it. Old links to files are told by it. */
  cdnDomain?: string
}

/** Converts between stored Markdown, the editor's JSON, and shared documents. It keeps nothing between calls. */
export interface DocumentCodec {
  schema: Schema
  parse: (markdown: string) => JSONContent
  serialize: (json: JSONContent) => string
  /** Takes a document as it is, also one that breaks the schema's rules. */
  toNode: (json: JSONContent) => Node
  createYDoc: (markdown: string) => Doc
  ydocToJSON: (shared: Doc) => JSONContent
  ydocToMarkdown: (shared: Doc) => string
  /** Changes only what differs, in one step that carries `origin`. */
  applyJSON: (shared: Doc, json: JSONContent, origin: unknown) => void
}
