import { clsx, type ClassValue } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

/** The type roles of the design are font sizes, not colours; without this a later text colour would drop them. */
const roles = ['micro', 'caption', 'label', 'body', 'body-lg', 'title-sm', 'title', 'title-lg', 'display-sm', 'display']

/** Corners that the tokens name. */
const corners = [
  'page card menu menu-item popover dialog tooltip input button button-sm avatar avatar-agent',
  'nav-item rail-item label issue-group-header board-column board-card',
].flatMap((names) => names.split(' '))

const merge = extendTailwindMerge({
  extend: { theme: { radius: corners }, classGroups: { 'font-size': [{ text: roles }] } },
})

/** Joins class names; of two that set the same thing the later one wins. */
export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes))
}
