/*
 * Tracks whether an image's toolbar is open and positions it meanwhile. Events on the figure set
 * `activation`, from which `isOpen` is derived together with a running download. While open, a
 * layout effect writes coordinates and placement straight to the toolbar element, so moving it
 * needs no render. The caller must attach both refs and the handlers.
 */
import { autoUpdate, computePosition, flip, hide, offset, shift } from '@floating-ui/dom'
import { useRestingHover } from '@quorvel/ui/hooks/use-resting-hover.ts'
import { useEffect, useLayoutEffect, useRef, useState, type FocusEvent, type PointerEvent } from 'react'
import { scrollContainersOf } from '../layout/scroll-containers.ts'

/**
 * `touch` outlasts the pointer leaving the figure, and ends with a blur or a press outside.
 */
type Activation = 'none' | 'hover-or-focus' | 'touch'

interface ImageToolbarOptions {
  /** Whether the image can have a toolbar. */
  hasToolbar: boolean
  editable: boolean
  /**
   * Keeps the toolbar open during a download, even when `activation` is `none`.
   */
  isDownloading: boolean
}

const GAP = 4

/**
 * Determines when an image's toolbar is visible: on hover, on focus and, on touch screens, after a tap in the editor.
 */
export function useImageToolbar({ hasToolbar, editable, isDownloading }: ImageToolbarOptions) {
  const figureRef = useRef<HTMLElement>(null)
  const toolbarRef = useRef<HTMLSpanElement>(null)
  const [activation, setActivation] = useState<Activation>('none')
  const isOpen = hasToolbar && (activation !== 'none' || isDownloading)

  const hideToolbarIfIdle = (reason?: 'pointerleave' | 'blur') => {
    // The state that has just ended isn't checked, only the other one. After a blur, for example,
    // the toolbar stays while the pointer is over the figure.
    const isHovered = reason !== 'pointerleave' && figureRef.current?.matches(':hover')
    const hasKeyboardFocus = reason !== 'blur' && figureRef.current?.querySelector(':focus-visible')
    setActivation((held) => {
      if (held === 'touch') return reason === 'blur' ? 'none' : held
      return isHovered || hasKeyboardFocus ? held : 'none'
    })
  }

  useEffect(() => {
    if (activation !== 'touch') return undefined
    const onPointerDown = ({ target }: Event) => {
      if (!figureRef.current?.contains(target as Node)) setActivation('none')
    }
    // Listens in the capture phase, so that elements that stop the event from bubbling can't keep
    // the toolbar open.
    document.addEventListener('pointerdown', onPointerDown, true)
    return () => document.removeEventListener('pointerdown', onPointerDown, true)
  }, [activation])

  useLayoutEffect(() => {
    const [figure, toolbar] = [figureRef.current, toolbarRef.current]
    if (!isOpen || !figure || !toolbar) return undefined
    // Marks the toolbar as not yet placed, because the coordinates arrive asynchronously.
    toolbar.dataset['placement'] = 'pending'
    // The toolbar may leave the text, but not the area that scrolls.
    const boundary = scrollContainersOf(figure).filter((container) => !container.matches('.written-content'))
    let isCurrent = true
    const place = async () => {
      const { x, y, placement, middlewareData } = await computePosition(figure, toolbar, {
        strategy: 'fixed',
        placement: 'top',
        middleware: [
          offset(GAP),
          flip({ padding: GAP, boundary, crossAxis: false }),
          // The toolbar may only overlap the image if the image is at least twice as high. Otherwise it would cover a
          // small image.
          shift({ padding: GAP, crossAxis: figure.offsetHeight >= 2 * toolbar.offsetHeight }),
          hide(),
        ],
      })
      // A result that arrives after the cleanup must not restore the placement that the cleanup
      // has removed.
      if (!isCurrent) return
      toolbar.style.setProperty('--toolbar-x', `${x}px`)
      toolbar.style.setProperty('--toolbar-y', `${y}px`)
      toolbar.dataset['placement'] = middlewareData.hide?.referenceHidden ? 'pending' : placement
    }
    // `autoUpdate` also calls `place` once at the start, so no separate first call is needed.
    const stop = autoUpdate(figure, toolbar, () => void place())
    return () => {
      isCurrent = false
      stop()
      delete toolbar.dataset['placement']
    }
  }, [isOpen])

  // Keeps `touch` if it is set, because the focus that follows a tap would otherwise weaken it.
  const activate = () => setActivation((held) => (held === 'none' ? 'hover-or-focus' : held))
  const hoverHandlers = useRestingHover(
    ({ pointerType }) => (pointerType !== 'touch' || !editable) && activate(),
    () => hideToolbarIfIdle('pointerleave'),
  )
  return {
    figureRef,
    toolbarRef,
    hideToolbarIfIdle,
    figureHandlers: {
      ...hoverHandlers,
      onPointerUp: ({ pointerType }: PointerEvent) => {
        if (pointerType === 'touch' && editable && hasToolbar) setActivation('touch')
      },
      onFocus: activate,
      onBlur: ({ relatedTarget, currentTarget }: FocusEvent) => {
        // Focus that moves between elements within the figure doesn't count as leaving it.
        if (!currentTarget.contains(relatedTarget)) hideToolbarIfIdle('blur')
      },
    },
  }
}
