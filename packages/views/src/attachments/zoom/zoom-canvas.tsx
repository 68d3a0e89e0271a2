import { cn } from '@quorvel/core/lib/cn.ts'
import { useCallback, useImperativeHandle, useRef, type ReactNode, type Ref } from 'react'
import type { ZoomCanvasState } from './use-zoom-canvas.ts'
import type { PixelSize } from './zoom-transform.ts'

interface ZoomCanvasProps {
  canvas: ZoomCanvasState
  /** The original size of the content. Until it is known, the children aren't scaled. */
  content: PixelSize | undefined
  label: string
  className?: string
  /** A ref for the viewport's element. */
  canvasRef?: Ref<HTMLDivElement>
  autoFocus?: boolean
  children: ReactNode
}

/**
 * Shows content that can be zoomed and moved by wheel, pointer and keyboard. Elements inside it that handle input
 * themselves, such as frames, must ignore pointer events.
 */
export function ZoomCanvas({
  canvas,
  content,
  label,
  className,
  canvasRef,
  autoFocus: focusesItself = false,
  children,
}: ZoomCanvasProps) {
  const { setViewportNode, transform, isPanning, isAnimated } = canvas
  const wantsFocus = useRef(focusesItself)
  const viewport = useRef<HTMLDivElement>(null)
  useImperativeHandle(canvasRef, () => viewport.current!)
  const attach = useCallback(
    (element: HTMLDivElement | null) => {
      viewport.current = element
      setViewportNode(element)
      if (!element || !wantsFocus.current) return
      // Hides the focus outline until the element loses the focus, because the user didn't move the focus here.
      element.dataset['autofocused'] = ''
      element.addEventListener('blur', () => delete element.dataset['autofocused'], { once: true })
      element.focus({ preventScroll: true })
    },
    [setViewportNode],
  )
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- an application takes all input itself
    <div
      ref={attach}
      role="application"
      aria-label={label}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      data-panning={isPanning || undefined}
      onPointerDown={canvas.handlePointerDown}
      onPointerMove={canvas.handlePointerMove}
      onPointerUp={canvas.handlePointerUp}
      onPointerCancel={canvas.handlePointerUp}
      onDoubleClick={canvas.handleDoubleClick}
      onKeyDown={canvas.handleKeyDown}
      className={cn(
        'relative size-full cursor-grab touch-none overflow-hidden outline-none select-none data-panning:cursor-grabbing',
        'focus-visible:not-data-autofocused:outline-2 focus-visible:not-data-autofocused:-outline-offset-2',
        'focus-visible:not-data-autofocused:outline-ring',
        className,
      )}
    >
      {content ? (
        <div
          data-animated={isAnimated || undefined}
          className="absolute top-0 left-0 origin-top-left data-animated:transition-transform data-animated:duration-150 data-animated:ease-(--ease-out) motion-reduce:transition-none"
          style={{
            width: content.width,
            height: content.height,
            transform: `translate(${transform.x}px, ${transform.y}px) scale(${transform.scale})`,
          }}
        >
          {children}
        </div>
      ) : (
        <div className="flex size-full items-center justify-center">{children}</div>
      )}
    </div>
  )
}
