import { Fragment, type Node } from '@tiptap/pm/model'
import { writeMarkdown } from '../schema/write.ts'

const PORTION = 20

/**
 * Writes a text out in small portions while nothing else happens. What was written is remembered block by block, so the first
 * pause in typing then costs no more than the later ones. Answers the way to stop.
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
