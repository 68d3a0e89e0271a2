import { DragArea } from '@quorvel/ui/drag/drag-area.tsx'
import { useRef } from 'react'
import type { IssueDragAreaProps } from './drag-kit.ts'
import { createIssueDropAnimation, ISSUE_DRAG_OVERLAY_CLASS } from './drop-animation.ts'

/** The drag area of all issue views, with common feedback for picking up and dropping. */
export function IssueDragArea({ overlay, onStart, onEnd, onCancel, ...area }: IssueDragAreaProps) {
  const skipDropAnimation = useRef(false)
  return (
    <DragArea
      {...area}
      overlay={(id) => <div className={ISSUE_DRAG_OVERLAY_CLASS}>{overlay(id)}</div>}
      dropAnimation={(...landing) => createIssueDropAnimation(skipDropAnimation)(...landing)}
      onStart={(id) => {
        skipDropAnimation.current = false
        onStart(id)
      }}
      onEnd={(id, over) => {
        skipDropAnimation.current = onEnd(id, over) === 'vanish'
      }}
      onCancel={(id) => {
        skipDropAnimation.current = true
        onCancel(id)
      }}
    />
  )
}
