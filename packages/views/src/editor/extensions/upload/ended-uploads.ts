import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import type { Transaction } from '@tiptap/pm/state'
import { hasUploadingNode } from './has-uploading-node.ts'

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

/** Finds the node of a running upload. It is searched each time, because its position can change. */
export const findUploadNode = (document: Node, uploadId: string): FoundNode | undefined =>
  uploadingNodes(document).find(({ node }) => node.attrs['uploadId'] === uploadId)

/** The results of a text's uploads. Undefined for failed ones. */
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
  // Only the server may have recognised the file as an image.
  if (content_type?.startsWith('image/')) return image!.create({ src: address, alt: filename })
  return type.create({ ...settled, href: address })
}

/**
 * Updates the nodes of completed uploads with their URL and removes those of failed ones. Undo restores nodes in the state in
 * which they were uploading, even if the upload has ended. Without this they would wait forever and block sending the text.
 */
export function settleEndedUploads(transaction: Transaction, ended: EndedUploads): boolean {
  const found = uploadingNodes(transaction.doc).filter(({ node }) => ended.has(node.attrs['uploadId']))
  // From the end, so that earlier positions stay valid.
  for (const { node, pos } of found.toReversed()) {
    const result = ended.get(node.attrs['uploadId'])
    if (result) transaction.replaceWith(pos, pos + node.nodeSize, settledNode(node, result))
    else transaction.delete(pos, pos + node.nodeSize)
  }
  // Undo must remove the whole file and not just its URL.
  transaction.setMeta('addToHistory', false)
  return found.length > 0
}
