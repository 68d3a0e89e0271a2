import type { CSSProperties } from 'react'

/** Positions a card by its distance from the front one. Two cards are visible behind it; cards that were read leave to the side. */
export function deckStyle(offset: number, height: number): CSSProperties {
  if (offset < 0)
    return { height, transform: 'translate(-14%, 28px) rotate(-6deg) scale(0.96)', opacity: 0, zIndex: 40 }
  const depth = Math.min(offset, 3)
  return {
    height,
    transform: depth === 0 ? 'none' : `translateY(${-10 * depth}px) scale(${1 - 0.05 * depth})`,
    opacity: offset > 2 ? 0 : 1,
    zIndex: 30 - depth,
  }
}
