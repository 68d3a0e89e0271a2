import type { Node } from '@tiptap/pm/model'

const answers = new WeakMap<Node, boolean>()

/** Whether a file in the text is still uploading. Results are cached per node, because nodes are immutable. */
export function hasUploadingNode(node: Node): boolean {
  if (node.isText) return false
  let answer = answers.get(node)
  if (answer === undefined) {
    answer = Boolean(node.attrs['uploading']) || node.children.some(hasUploadingNode)
    answers.set(node, answer)
  }
  return answer
}
