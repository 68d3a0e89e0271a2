/*
 * Draws a single logo as inline SVG, with its shapes clipped by a mask. Unlike the logos made by
 * `mark`, whose drawing is created once and shared, this one calls a hook on each render to get an
 * id of its own.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useId } from 'react'
import type { MarkProps } from './mark.tsx'

const ghost =
  'M600 250c-160 0-270 120-270 290 0 150-70 230-70 310 0 60 60 80 110 40 40 50 110 60 150 10 40 60 130 60 170 0 50 50 130 30 170-40 60-100 80-200 80-320 0-170-180-290-340-290Z'

/** Generates an id for the SVG mask, because a page can contain several of these logos. */
export function KiroLogo({ className }: MarkProps) {
  // Colons from `useId` are removed to keep the reference in `url(#...)` simple. The mask and the
  // group must use this same string.
  const maskId = `kiro-logo-mask-${useId().replaceAll(':', '')}`
  return (
    <svg viewBox="0 0 1200 1200" fill="none" aria-hidden className={cn('flex-none', className)}>
      <rect width="1200" height="1200" rx="260" fill="#9046FF" />
      <mask id={maskId} style={{ maskType: 'luminance' }} maskUnits="userSpaceOnUse">
        <path d="M240 230h720v720H240z" fill="#fff" />
      </mask>
      <g mask={`url(#${maskId})`}>
        <path d={ghost} fill="#fff" />
        <ellipse cx="600" cy="520" rx="42" ry="66" fill="#000" />
        <ellipse cx="750" cy="520" rx="42" ry="66" fill="#000" />
      </g>
    </svg>
  )
}
