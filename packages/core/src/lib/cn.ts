import { clsx, type ClassValue } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

/** Declares the design's type roles as font sizes. Otherwise a later text colour would remove them. */
const roles = [
  'micro caption label body body-lg title-sm title title-lg display-sm display',
  // Used by the public site, whose components can be shown here.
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
