/*
 * Draws a fixed picture of a window, with a sidebar, a page and a card with rows, and takes only
 * its colours from the theme. `swatchTokens` supplies these for the requested mode.
 */
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { swatchTokens } from './theme-swatch-tokens.ts'

interface ThemePreviewProps {
  theme: ThemeRecord
  mode: 'light' | 'dark'
  className?: string
}

/**
 * Positions are in units of the 160 by 100 view box. Each `y` also serves as a React key, so it
 * must be unique in its list.
 */
const navItems = [
  { y: 37, width: 18 },
  { y: 47, width: 23 },
  { y: 57, width: 14 },
]
/**
 * `as const` keeps the `dot` names literal, so that they can index the tokens. Each dot is centred
 * on its 4-unit bar: a `y` of 43 puts it at 45.
 */
const rows = [
  { y: 43, width: 44, dot: 'warning' },
  { y: 55, width: 32, dot: 'info' },
  { y: 67, width: 38, dot: 'success' },
] as const

/** A picture of a small application window in a theme's colours. Used for themes without a screenshot. */
export function ThemePreview({ theme, mode, className }: ThemePreviewProps) {
  const tokens = swatchTokens(theme, mode)
  const { foreground, surface, brand, 'muted-foreground': muted, 'surface-border': outline } = tokens
  // `slice` fills the available space and crops the rest, keeping the top edge and the horizontal
  // centre. The page reaches to 180.5 by 118.5, beyond the view box, so it runs off the right and
  // bottom edges.
  return (
    <svg
      aria-hidden
      data-theme-preview={theme.id}
      viewBox="0 0 160 100"
      preserveAspectRatio="xMidYMin slice"
      className={className}
    >
      <rect width={160} height={100} fill={tokens['app-shell']} />
      <rect x={8} y={9} width={8} height={8} rx={2} fill={foreground} />
      <rect x={5} y={23} width={30} height={8} rx={2} fill={tokens['surface-selected']} />
      <rect x={8} y={25} width={20} height={4} rx={2} fill={foreground} opacity={0.75} />
      {navItems.map(({ y, width }) => (
        <rect key={y} x={8} y={y} width={width} height={4} rx={2} fill={muted} opacity={0.55} />
      ))}
      <rect x={40.5} y={8.5} width={140} height={110} rx={7} fill={tokens['page-canvas']} stroke={outline} />
      <rect x={50} y={18} width={46} height={5} rx={2.5} fill={foreground} />
      <rect x={128} y={16} width={22} height={9} rx={4} fill={brand} />
      <rect x={50.5} y={35.5} width={100} height={44} rx={4} fill={surface} stroke={outline} />
      {rows.map(({ y, width, dot }) => (
        <g key={y}>
          <circle cx={58} cy={y + 2} r={2.5} fill={tokens[dot]} />
          <rect x={65} y={y} width={width} height={4} rx={2} fill={foreground} opacity={0.78} />
          <rect x={130} y={y} width={12} height={4} rx={2} fill={muted} opacity={0.5} />
        </g>
      ))}
    </svg>
  )
}
