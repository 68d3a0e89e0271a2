import { clsx, type ClassValue } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

/**
 * The design's text styles, such as `text-body`. They are declared as font sizes, because `twMerge` would otherwise
 * treat them as colours and remove them when a text colour follows.
 */
const roles = [
  'micro caption label body body-lg title-sm title title-lg display-sm display',
  // Text styles of the public site, whose components can also be rendered here.
  'site-display site-heading site-title site-card site-body site-small site-label',
].flatMap((names) => names.split(' '))

/** The corner radii defined in the design tokens. */
const corners = [
  'page card menu menu-item popover dialog tooltip input button button-sm avatar avatar-agent',
  'nav-item rail-item label issue-group-header board-column board-card',
].flatMap((names) => names.split(' '))

const animations = ['star', 'breathe', 'skeleton', 'inbox-enter-fade', 'inbox-enter-next']

/** Resolves conflicting classes in one string: the later one wins. */
export const twMerge = extendTailwindMerge({
  extend: { theme: { radius: corners, animate: animations }, classGroups: { 'font-size': [{ text: roles }] } },
})

/** Joins class names and resolves conflicts: the later class wins. */
export function cn(...classes: ClassValue[]): string {
  return twMerge(clsx(classes))
}
