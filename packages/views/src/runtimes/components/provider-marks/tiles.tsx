/*
 * Builds logos that carry their own background. A helper supplies a 24-unit square with rounded
 * corners and a group with white strokes, and an entry adds only its lines. SVG shapes inherit
 * these stroke settings and can override them one by one, as in the Grok and Kimi logos. The Pi
 * logo is filled rather than stroked and has an 800-unit view box, so it calls `mark` directly.
 */
import type { ReactNode } from 'react'
import { mark, round } from './mark.tsx'

/** Draws a provider logo as white lines on a coloured square. */
const tile = (ground: string, drawing: ReactNode) =>
  mark(
    24,
    <>
      <rect width="24" height="24" rx="5" fill={ground} />
      <g stroke="#fff" strokeWidth="2.2" {...round}>
        {drawing}
      </g>
    </>,
  )

/**
 * Closed paths, such as the circle of Qoder, stay outlines because they inherit `fill="none"` from
 * the SVG element.
 */
export const tiles = {
  CodeBuddyLogo: tile('#6C4DFF', <path d="M5.5 7.5h13v8h-7L8 18.5v-3H5.5zM10 10.8v1.4M14 10.8v1.4" />),
  DimLogo: tile('#1F2A44', <path d="M17.5 14A6.5 6.5 0 1 1 10 6.5 5.2 5.2 0 0 0 17.5 14Z" />),
  DshLogo: tile('#0F5C4A', <path d="m6 8 4 4-4 4M12.5 16.5H18" />),
  GrokLogo: tile(
    '#0A0A0A',
    <>
      <path d="M16.2 9.2A5.4 5.4 0 1 0 17.4 12.6H12.5" />
      <path d="m16.8 7.2 2-2.2" strokeWidth="1.6" />
    </>,
  ),
  KimiLogo: tile(
    '#0B0B0F',
    <>
      <path d="M7.5 6.5v11M15 6.5l-6.5 6M10.5 11l4.5 6.5" />
      <circle cx="18.2" cy="6.2" r="0.7" stroke="#1783FF" />
    </>,
  ),
  McodeLogo: tile('#E2443B', <path d="M6 17V7.5l6 6 6-6V17" />),
  MuseAppLogo: tile(
    '#0A7CFF',
    <path d="M4.5 14.5c.7-5.5 3-7.5 5-5.5 2.3 2.3 3 6.5 5.5 6.5 3 0 4.5-2.5 4-5-.6-3-4.5-2.5-6.5 1-1.7 3-3 4.5-5 4.5-1.7 0-2.8-.5-3-1.5Z" />,
  ),
  PiLogo: mark(
    800,
    <>
      <rect width="800" height="800" rx="150" fill="#09090b" />
      <path
        d="M170 170h345v230H400v115H285v115H170zM285 285v115h115V285zM515 400h115v230H515z"
        fill="#fff"
        fillRule="evenodd"
      />
    </>,
  ),
  QoderLogo: tile('#12B76A', <path d="M12 6a6 6 0 1 0 0 12 6 6 0 0 0 0-12ZM14.5 14.5l3.5 3.5" />),
  ReasonixLogo: tile('#0E7C86', <path d="M8 17.5v-11h5a3.2 3.2 0 0 1 0 6.4H8M12.5 13l4 4.5" />),
}
