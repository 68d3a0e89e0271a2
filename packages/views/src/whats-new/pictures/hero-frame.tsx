import { GROUNDS, type Hero } from './heroes.ts'

/** Decorative: the highlight's text says the same, so the frame takes no focus and is hidden from assistive technology. */
export function HeroFrame({ hero: { ground, Art } }: { hero: Hero }) {
  const { color, dots } = GROUNDS[ground]
  return (
    <div
      aria-hidden
      inert
      className="pointer-events-none relative h-44 w-full overflow-hidden select-none"
      style={{
        backgroundColor: color,
        backgroundImage: `radial-gradient(circle, ${dots} 1px, transparent 1.4px)`,
        backgroundSize: '14px 14px',
      }}
    >
      <Art />
    </div>
  )
}
