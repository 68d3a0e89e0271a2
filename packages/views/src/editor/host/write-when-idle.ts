import { Fragment, type Node } from '@tiptap/pm/model'
import { writeMarkdown } from '../schema/write.ts'

const PORTION = 20

/**
 * Converts the document to Markdown in small steps while the browser is idle. The result is cached for each block,
 * so that the first report after loading is as fast as later ones. Returns a function that stops this.
 */
export function writeWhenIdle(document: Node): () => void {
  let next = 0
  const write = (idle: IdleDeadline) => {
    while (next < document.childCount && idle.timeRemaining() > 4) {
      writeMarkdown(document.copy(Fragment.from(document.children.slice(next, next + PORTION))))
      next += PORTION
    }
    if (next < document.childCount) request = requestIdleCallback(write)
  }
  let request = requestIdleCallback(write)
  return () => cancelIdleCallback(request)
}
