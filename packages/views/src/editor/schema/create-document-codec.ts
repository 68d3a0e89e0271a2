import { getSchema, type JSONContent } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { prosemirrorJSONToYXmlFragment, updateYFragment, yXmlFragmentToProseMirrorRootNode } from '@tiptap/y-tiptap'
import { Doc } from 'yjs'
import { preprocessMarkdown } from '../utils/preprocess-markdown.ts'
import { repairListItems } from '../utils/repair-list-items.ts'
import { COLLAB_FIELD, type DocumentCodec, type DocumentCodecOptions } from './codec.ts'
import { createMarkdownSchemaExtensions } from './extensions.ts'
import { parseMarkdownChunked } from './parse-markdown-chunked.ts'
import { writeMarkdown } from './write.ts'

/** A document as an editor can hold it, with a last paragraph for the caret. */
function readyForEditing(document: JSONContent): JSONContent {
  const content = repairListItems(document).node.content ?? []
  return { ...document, content: content.at(-1)?.type === 'paragraph' ? content : [...content, { type: 'paragraph' }] }
}

export function createDocumentCodec({ cdnDomain = '' }: DocumentCodecOptions = {}): DocumentCodec {
  const schema = getSchema(createMarkdownSchemaExtensions())
  const toNode = (json: JSONContent) => Node.fromJSON(schema, json)
  const parse = (markdown: string) => toNode(parseMarkdownChunked(preprocessMarkdown(markdown, { cdnDomain }))).toJSON()
  const serialize = (json: JSONContent) => writeMarkdown(toNode(json))
  const ydocToJSON = (shared: Doc) =>
    yXmlFragmentToProseMirrorRootNode(shared.getXmlFragment(COLLAB_FIELD), schema).toJSON()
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
      shared.transact(() => updateYFragment(shared, fragment, node, { mapping: new Map(), isOMark: new Map() }), origin)
    },
  }
}
