/*
 * Builds a codec around one schema, which converts between Markdown, the editor's JSON and shared
 * Yjs documents. ProseMirror nodes are the common form: Markdown is preprocessed, parsed in chunks
 * and loaded as a node, and JSON is loaded as a node before it is written. Shared documents are
 * read from a repaired copy, but changed in place.
 */
import { getSchema, type JSONContent } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { prosemirrorJSONToYXmlFragment, updateYFragment, yXmlFragmentToProseMirrorRootNode } from '@tiptap/y-tiptap'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { preprocessMarkdown } from './preprocess-markdown.ts'
import { readyForEditing } from './ready-for-editing.ts'
import { COLLAB_FIELD, type DocumentCodec, type DocumentCodecOptions } from './codec.ts'
import { createMarkdownSchemaExtensions } from './extensions.ts'
import { parseMarkdownChunked } from './parse-markdown-chunked.ts'
import { repairSharedText } from './repair-shared-text.ts'
import { writeMarkdown } from './write.ts'

export function createDocumentCodec({ cdnDomain = '' }: DocumentCodecOptions = {}): DocumentCodec {
  const schema = getSchema(createMarkdownSchemaExtensions())
  const toNode = (json: JSONContent) => Node.fromJSON(schema, json)
  // Going through a node fills in the attributes that the parser left out with the schema's
  // defaults.
  const parse = (markdown: string) => toNode(parseMarkdownChunked(preprocessMarkdown(markdown, { cdnDomain }))).toJSON()
  const serialize = (json: JSONContent) => writeMarkdown(toNode(json))
  const ydocToJSON = (shared: Doc) => {
    // Reads a copy, because the binding deletes content that it can't parse, and reading must not change the shared document.
    // Collecting the garbage of thousands of nested blocks would fail.
    const copy = new Doc({ gc: false })
    applyUpdate(copy, encodeStateAsUpdate(shared))
    const fragment = copy.getXmlFragment(COLLAB_FIELD)
    repairSharedText(fragment, schema)
    return yXmlFragmentToProseMirrorRootNode(fragment, schema).toJSON()
  }
  return {
    schema,
    parse,
    serialize,
    toNode,
    ydocToJSON,
    ydocToMarkdown: (shared) => serialize(ydocToJSON(shared)),
    createYDoc: (markdown) => {
      const shared = new Doc()
      const json = toNode(readyForEditing(parse(markdown))).toJSON()
      prosemirrorJSONToYXmlFragment(schema, json, shared.getXmlFragment(COLLAB_FIELD))
      return shared
    },
    applyJSON: (shared, json, origin) => {
      const fragment = shared.getXmlFragment(COLLAB_FIELD)
      const node = toNode(readyForEditing(json))
      // The empty maps carry nothing over from an earlier update, so the differences come from
      // comparing `node` with the fragment itself. Observers of the shared document receive
      // `origin` with the transaction.
      shared.transact(() => updateYFragment(shared, fragment, node, { mapping: new Map(), isOMark: new Map() }), origin)
    },
  }
}
