import { prefersReducedMotion, UI_EASE_OUT_CSS } from '@quorvel/ui/lib/motion.ts'

export const ISSUE_DRAG_OVERLAY_CLASS =
  'rotate-1 scale-[1.01] rounded-board-card opacity-95 shadow-floating motion-reduce:rotate-0 motion-reduce:scale-100'

const landing = { duration: 170, easing: UI_EASE_OUT_CSS, fill: 'forwards' } as const

/**
 * Animates the dropped card to its new place. With `skip` it is removed at once, because the drop was rejected,
 * cancelled or needs confirmation.
 */
export const createIssueDropAnimation =
  (skip: { current: boolean }) =>
  (copy: HTMLElement, slot: HTMLElement): Animation | null => {
    if (skip.current || prefersReducedMotion()) return null
    const { left, top } = slot.getBoundingClientRect()
    // Invisible instead of hidden, so that it still receives the next press.
    slot.style.opacity = '0'
    const flat = { rotate: '0deg', scale: '1', opacity: '1', boxShadow: 'none' }
    const card = copy.firstElementChild?.animate(flat, landing)
    const glide = copy.animate({ translate: `${left}px ${top}px` }, landing)
    const land = () => {
      slot.style.opacity = ''
      card?.cancel()
    }
    glide.finished.then(land, land)
    return glide
  }
