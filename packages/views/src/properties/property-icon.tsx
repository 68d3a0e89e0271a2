/*
 * Draws a property's icon, hidden from assistive technology, so a control that contains nothing
 * else needs its own label.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { SlidersHorizontal } from 'lucide-react'
import { findPropertyIcon } from './property-icon-options.ts'

/** Icon of a property. Uses sliders as the default. */
export function PropertyIcon({
  property: { icon },
  className,
}: {
  property: Pick<Property, 'icon'>
  className?: string
}) {
  // JSX needs a capitalized name to render a component held in a variable. Empty and unknown keys
  // both end up with the sliders.
  const { Icon } = { Icon: findPropertyIcon(icon)?.Icon ?? SlidersHorizontal }
  return <Icon size={14} aria-hidden className={className} />
}
