import { useCallback, useEffect, useRef, useState, type RefObject } from 'react'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'

const SHOW_DELAY = 300
const HIDE_DELAY = 150

/** These elements already show their target. */
const chips = '.issue-mention, .project-mention, .doc-mention, [data-type=mention]'

interface HoveredLink {
  visible: boolean
  href: string
  anchorEl: HTMLAnchorElement | null
}

export interface LinkHover extends HoveredLink {
  cardRef: RefObject<HTMLDivElement | null>
  onCardEnter: () => void
  onCardLeave: () => void
}

function linkAt(target: EventTarget | null): HTMLAnchorElement | undefined {
  const link = target instanceof Element ? target.closest('a') : null
  const href = link?.getAttribute('href')
  return link && href && !href.startsWith('mention://') && !link.closest(chips) ? link : undefined
}

/** Returns the hovered link inside the container. Returns none while `isDisabled` returns true. */
export function useLinkHover(containerRef: RefObject<HTMLElement | null>, isDisabled = () => false): LinkHover {
  const [hovered, setHovered] = useState<HoveredLink>({ visible: false, href: '', anchorEl: null })
  const cardRef = useRef<HTMLDivElement>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const disabled = useLatest(isDisabled)

  const onCardEnter = useCallback(() => clearTimeout(timer.current), [])
  const onCardLeave = useCallback(() => {
    clearTimeout(timer.current)
    // Keeps the URL, so that the card doesn't become empty while it fades out.
    timer.current = setTimeout(
      () => setHovered((held) => (held.visible ? { ...held, visible: false } : held)),
      HIDE_DELAY,
    )
  }, [])

  useEffect(() => {
    const container = containerRef.current
    if (!container) return undefined
    const enter = ({ target }: PointerEvent) => {
      const anchorEl = linkAt(target)
      if (!anchorEl) return
      clearTimeout(timer.current)
      timer.current = setTimeout(() => {
        if (anchorEl.isConnected && !disabled.current())
          setHovered({ visible: true, href: anchorEl.getAttribute('href') ?? '', anchorEl })
      }, SHOW_DELAY)
    }
    const leave = ({ target, relatedTarget }: PointerEvent) => {
      const link = linkAt(target)
      const isWithin =
        relatedTarget instanceof Node && (link?.contains(relatedTarget) || cardRef.current?.contains(relatedTarget))
      if (link && !isWithin) onCardLeave()
    }
    // A link can also appear under a resting pointer while somebody is typing, so the card waits for the next movement.
    const over = () => container.addEventListener('pointermove', enter, { once: true })
    container.addEventListener('pointerover', over)
    container.addEventListener('pointerout', leave)
    // Pressing a mouse button cancels the link's card. After a right click, the card would otherwise cover the context menu.
    container.addEventListener('pointerdown', onCardLeave)
    return () => {
      clearTimeout(timer.current)
      container.removeEventListener('pointerover', over)
      container.removeEventListener('pointermove', enter)
      container.removeEventListener('pointerout', leave)
      container.removeEventListener('pointerdown', onCardLeave)
    }
  }, [containerRef, disabled, onCardLeave])

  // If the text changes under the pointer, the card would lose its place with its link.
  const { anchorEl } = hovered
  useEffect(() => {
    if (!anchorEl) return undefined
    const changes = new MutationObserver(() => {
      if (!anchorEl.isConnected) setHovered({ visible: false, href: '', anchorEl: null })
    })
    changes.observe(containerRef.current!, { childList: true, subtree: true })
    return () => changes.disconnect()
  }, [anchorEl, containerRef])

  return { ...hovered, cardRef, onCardEnter, onCardLeave }
}
