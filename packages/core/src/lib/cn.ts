import { clsx, type ClassValue } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

/** The type roles of the design are font sizes, not colours; without this a later text colour would drop them. */
const roles = [
  'micro caption label body body-lg title-sm title title-lg display-sm display',
  // Of the public site, whose parts may be shown here.
  'site-display site-heading site-title site-card site-body site-small site-label',
].flatMap((names) => names.split(' '))

/** Corners that the tokens name. */
const corners = [
  'page card menu menu-item popover dialog tooltip input button button-sm avatar avatar-agent',
  'nav-item rail-item label issue-group-header board-column board-card',
].flatMap((names) => names.split(' '))

/** Of two classes in one text that set the same thing, the later one wins. */
export const twMerge = extendTailwindMerge({
  extend: { theme: { radius: corners }, classGroups: { 'font-size': [{ text: roles }] } },
})

/** Joins class names; of two that set the same thing the later one wins. */
export function cn(...classes: ClassValue[]): string {
  return twMerge(clsx(classes))
}
