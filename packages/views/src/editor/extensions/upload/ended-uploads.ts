import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import type { Transaction } from '@tiptap/pm/state'
import { hasUploadingNode } from '../../utils/has-uploading-node.ts'

export interface FoundNode {
  node: Node
  pos: number
}

function uploadingNodes(document: Node): FoundNode[] {
  const found: FoundNode[] = []
  document.descendants((node, pos) => {
    if (node.attrs['uploading']) found.push({ node, pos })
    return hasUploadingNode(node)
  })
  return found
}

/** The card or picture of a running upload. Places move while it runs, so it is looked for each time. */
export const findUploadNode = (document: Node, uploadId: string): FoundNode | undefined =>
  uploadingNodes(document).find(({ node }) => node.attrs['uploadId'] === uploadId)

/** What became of a text's uploads: nothing for those that failed. */
export type EndedUploads = Map<string, UploadResult | undefined>

const endedUploads = new WeakMap<Editor, EndedUploads>()

export function endedUploadsOf(editor: Editor): EndedUploads {
  let ended = endedUploads.get(editor)
  if (!ended) endedUploads.set(editor, (ended = new Map()))
  return ended
}

function settledNode({ type, attrs }: Node, result: UploadResult): Node {
  const { image } = type.schema.nodes
  const { markdownLink, link, content_type, filename } = result
  const address = markdownLink || link
  const settled = { ...attrs, uploading: false, uploadId: null }
  if (type === image) return type.create({ ...settled, src: address, alt: filename })
  // Only the server may have seen that the file is a picture.
  if (content_type?.startsWith('image/')) return image!.create({ src: address, alt: filename })
  return type.create({ ...settled, href: address })
}

/**
 * Gives the nodes of ended uploads their address, and removes those that failed. Undoing brings nodes back as they were while they
 * uploaded, also after the end; without this they would wait forever, and the text could not be sent.
 */
export function settleEndedUploads(transaction: Transaction, ended: EndedUploads): boolean {
  const found = uploadingNodes(transaction.doc).filter(({ node }) => ended.has(node.attrs['uploadId']))
  // From the end, so that the places before stay as they are.
  for (const { node, pos } of found.toReversed()) {
    const result = ended.get(node.attrs['uploadId'])
    if (result) transaction.replaceWith(pos, pos + node.nodeSize, settledNode(node, result))
    else transaction.delete(pos, pos + node.nodeSize)
  }
  // Undoing takes back the file as a whole, not its arrival.
  transaction.setMeta('addToHistory', false)
  return found.length > 0
}
