import type { ComponentProps, CSSProperties } from 'react'
import {
  ARM_STAGGER_MS,
  ICON_TILE_RADIUS,
  iconStar,
  iconStarTransform,
  INTRO_AT_S,
  STAR_ARM_ANGLES,
  starArmPath,
  THINK_HOLE,
  THINK_LAP_MS,
  type IconShape,
} from '../lib/quorvel-brand.ts'

export interface QuorvelIconProps extends ComponentProps<'svg'> {
  mode?: 'static' | 'think' | 'intro'
  shape?: IconShape
  size?: number
  /** The accessible name. Without it the icon is decorative. */
  title?: string
}

const ease = 'var(--ease-out)'

function armMotion(mode: QuorvelIconProps['mode'], arm: number): CSSProperties | undefined {
  if (mode === 'think') {
    const delay = (arm * THINK_LAP_MS) / STAR_ARM_ANGLES.length - THINK_LAP_MS
    return { animation: `quorvel-arm-fade ${THINK_LAP_MS}ms linear ${delay}ms infinite` }
  }
  if (mode === 'intro') {
    const delay = INTRO_AT_S * 1000 + arm * ARM_STAGGER_MS
    return {
      animation: `quorvel-arm-grow 400ms ${ease} ${delay}ms backwards`,
      transformBox: 'fill-box',
      transformOrigin: 'left center',
    }
  }
  return undefined
}

/** The application's icon: dark with a light star, inverted in dark mode. */
export function QuorvelIcon({ mode = 'static', shape = 'square', size, title, style, ...props }: QuorvelIconProps) {
  const { scale, stroke } = iconStar(size, shape)
  const arm = starArmPath(stroke, mode === 'think' ? THINK_HOLE : 0)
  const intro = mode === 'intro'
  return (
    <svg
      data-slot="quorvel-icon"
      viewBox="0 0 100 100"
      width={size ?? '1em'}
      height={size ?? '1em'}
      {...(title ? { role: 'img', 'aria-label': title } : { 'aria-hidden': true })}
      style={{ ...(intro && { animation: `quorvel-pop 300ms ${ease} 0.1s backwards` }), ...style }}
      {...props}
    >
      <g className="fill-quorvel-ink dark:fill-quorvel-paper">
        {shape === 'circle' ? (
          <circle cx="50" cy="50" r="50" />
        ) : (
          <rect width="100" height="100" rx={ICON_TILE_RADIUS} />
        )}
      </g>
      <g className="fill-quorvel-paper dark:fill-quorvel-ink" transform={iconStarTransform(scale)}>
        <g
          style={
            intro
              ? {
                  animation: `quorvel-settle 700ms ${ease} ${INTRO_AT_S * 1000}ms backwards`,
                  transformOrigin: '50px 50px',
                }
              : undefined
          }
        >
          {STAR_ARM_ANGLES.map((angle, index) => (
            <g key={angle} transform={`rotate(${angle} 50 50)`}>
              <path d={arm} style={armMotion(mode, index)} />
            </g>
          ))}
        </g>
      </g>
    </svg>
  )
}
