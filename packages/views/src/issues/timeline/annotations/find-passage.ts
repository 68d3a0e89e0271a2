import type { ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import { annotationRange, COMMENT_CONTENT, type CapturedSelection } from './visible-text.ts'

/** A saved annotation, with its passage in the page. */
export type AnnotationAnchor = ReplyAnnotation & CapturedSelection

/** Returns undefined if the comment isn't rendered, or if the passage has changed or occurs more than once. */
export function findPassage(
  container: HTMLElement | null,
  annotation: ReplyAnnotation,
  editable: boolean,
): AnnotationAnchor | undefined {
  const selector = `[${COMMENT_CONTENT}="${CSS.escape(annotation.sourceCommentId)}"]`
  const element = container?.querySelector<HTMLElement>(selector)
  const range = element && annotationRange(element, annotation, editable)
  return range ? { ...annotation, range, element } : undefined
}

/** Calls `onChange` when texts that can be annotated may have changed. Returns a function that stops it. */
export function watchPassages(container: HTMLElement, onChange: () => void): () => void {
  const watcher = new MutationObserver((changes) => {
    if (changes.some(concernsContent)) onChange()
  })
  watcher.observe(container, { childList: true, subtree: true, characterData: true })
  return () => watcher.disconnect()
}

const concernsContent = ({ target, addedNodes, removedNodes }: MutationRecord) => {
  const element = target instanceof Element ? target : target.parentElement
  const holdsContent = (node: Node) =>
    node instanceof Element && (node.matches(`[${COMMENT_CONTENT}]`) || node.querySelector(`[${COMMENT_CONTENT}]`))
  return element?.closest(`[${COMMENT_CONTENT}]`) || [...addedNodes, ...removedNodes].some(holdsContent)
}
