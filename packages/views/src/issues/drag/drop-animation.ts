import { prefersReducedMotion, UI_EASE_OUT_CSS } from '@quorvel/ui/lib/motion.ts'

export const ISSUE_DRAG_OVERLAY_CLASS =
  'rotate-1 scale-[1.01] rounded-board-card opacity-95 shadow-floating motion-reduce:rotate-0 motion-reduce:scale-100'

const landing = { duration: 170, easing: UI_EASE_OUT_CSS, fill: 'forwards' } as const

/** Lays a dropped card down in its slot. With `skip` set it goes at once: the drop was refused, cancelled or asked about. */
export const createIssueDropAnimation =
  (skip: { current: boolean }) =>
  (copy: HTMLElement, slot: HTMLElement): Animation | null => {
    if (skip.current || prefersReducedMotion()) return null
    const { left, top } = slot.getBoundingClientRect()
    // Unseen, but there for the next press.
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
