/*
 * Draws key symbols as inline SVG that scales with the surrounding text and takes its colour.
 * `KbdGlyph` looks up a symbol's drawing by name and derives the width from its advance, while the
 * height is the same for all symbols. The names are taken from the table, so a new entry there can
 * be used without further changes.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

interface KbdGlyphSpec {
  /** The width of the glyph. `advance` and `stroke` are in units of a view box that is 16 high. */
  advance: number
  /**
   * The default line thickness, used unless the caller passes `strokeWidth`.
   */
  stroke: number
  /**
   * Each path is drawn as its own element with the string as its React key, so a glyph must not
   * repeat a path.
   */
  paths: string[]
}

/** SVG paths of the symbols on keys. Each has its own width, so that they can be used in text like letters. */
export const KBD_GLYPHS = {
  command: {
    advance: 15.5,
    stroke: 1.15,
    paths: [
      'M9.6 4.4v7.2a1.75 1.75 0 1 0 1.75-1.75h-7.2a1.75 1.75 0 1 0 1.75 1.75V4.4a1.75 1.75 0 1 0-1.75 1.75h7.2A1.75 1.75 0 1 0 9.6 4.4z',
    ],
  },
  control: { advance: 13.5, stroke: 1.22, paths: ['M3.05 9.1 6.75 5.2l3.7 3.9'] },
  option: { advance: 17, stroke: 1.2, paths: ['M2.8 4.5h3.5l4.7 7h3.2', 'M10.4 4.5h3.8'] },
  shift: { advance: 15.5, stroke: 1.16, paths: ['M7.75 3 2.9 8.2h2.6v4.5H10V8.2h2.6z'] },
  enter: { advance: 16.5, stroke: 1.2, paths: ['M13.2 4v3.5a1.8 1.8 0 0 1-1.8 1.8H3.5', 'M6.5 6.3l-3 3 3 3'] },
  backspace: {
    advance: 18.5,
    stroke: 1.15,
    paths: [
      'M6.4 3.7h8.4A1.3 1.3 0 0 1 16.1 5v6a1.3 1.3 0 0 1-1.3 1.3H6.4L2.4 8z',
      'M9 6.2l3.6 3.6',
      'M12.6 6.2 9 9.8',
    ],
  },
  forwardDelete: {
    advance: 18.5,
    stroke: 1.15,
    paths: [
      'M12.1 3.7H3.7A1.3 1.3 0 0 0 2.4 5v6a1.3 1.3 0 0 0 1.3 1.3h8.4l4-4.3z',
      'M9.5 6.2 5.9 9.8',
      'M5.9 6.2l3.6 3.6',
    ],
  },
  tab: { advance: 17, stroke: 1.2, paths: ['M2.8 8h9', 'M8.8 5l3 3-3 3', 'M14.2 4.6v6.8'] },
  arrowUp: { advance: 13, stroke: 1.22, paths: ['M6.5 12.3V3.8', 'M3.2 7.1l3.3-3.3 3.3 3.3'] },
  arrowDown: { advance: 13, stroke: 1.22, paths: ['M6.5 3.7v8.5', 'M3.2 8.9l3.3 3.3 3.3-3.3'] },
  arrowLeft: { advance: 15, stroke: 1.22, paths: ['M12 8H3', 'M6.3 4.7 3 8l3.3 3.3'] },
  arrowRight: { advance: 15, stroke: 1.22, paths: ['M3 8h9', 'M8.7 4.7 12 8l-3.3 3.3'] },
  space: { advance: 16.5, stroke: 1.2, paths: ['M3 7.2v2.4A1.4 1.4 0 0 0 4.4 11h7.7a1.4 1.4 0 0 0 1.4-1.4V7.2'] },
} satisfies Record<string, KbdGlyphSpec>

/**
 * The keys stay literal because the table uses `satisfies`. A `Record<string, …>` annotation would
 * check the entries too, but widen this type to `string`.
 */
export type KbdGlyphName = keyof typeof KBD_GLYPHS

/**
 * Relative to the font size, so a glyph grows and shrinks with the text beside it.
 */
const GLYPH_HEIGHT_EM = 1.18

/**
 * Both props are replaced by narrower ones: SVG's own `name` accepts any string, and its
 * `strokeWidth` also accepts strings.
 */
export interface KbdGlyphProps extends Omit<ComponentProps<'svg'>, 'name' | 'strokeWidth'> {
  name: KbdGlyphName
  strokeWidth?: number
}

export function KbdGlyph({ name, strokeWidth, className, style, ...props }: KbdGlyphProps) {
  const { advance, stroke, paths } = KBD_GLYPHS[name]
  // The view box is 16 units high and shown at 1.18em, so the width needs the same scale to fit
  // the drawing exactly. For `command`, 15.5 / 16 * 1.18 gives 1.1431em.
  const width = `${((advance / 16) * GLYPH_HEIGHT_EM).toFixed(4)}em`
  // The caller's `style` comes after the computed size and `props` after the other attributes, so
  // both can override the defaults, including `aria-hidden`.
  return (
    <svg
      data-kbd-glyph={name}
      aria-hidden
      viewBox={`0 0 ${advance} 16`}
      fill="none"
      stroke="currentColor"
      strokeWidth={strokeWidth ?? stroke}
      strokeLinecap="round"
      strokeLinejoin="round"
      className={cn('flex-none', className)}
      style={{ width, height: `${GLYPH_HEIGHT_EM}em`, ...style }}
      {...props}
    >
      {paths.map((path) => (
        <path key={path} d={path} />
      ))}
    </svg>
  )
}
