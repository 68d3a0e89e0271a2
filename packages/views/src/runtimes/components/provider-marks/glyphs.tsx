/*
 * Holds logos drawn directly as SVG shapes, each turned into a component by `mark`. The number
 * passed first is the side of the view box, and the coordinates of the drawing are in those units,
 * so changing one without the other scales or crops the logo. A colour written into a drawing
 * stays the same in both modes, while `currentColor` follows the text colour around the logo.
 */
import { mark, round } from './mark.tsx'

/**
 * Twelve strokes, each turned 30 degrees further around the centre of the 24-unit view box, close
 * the circle: 12 × 30 = 360. Each starts at y = 9.5, which is 2.5 units from the centre, and runs
 * outwards. Even indexes end at 1.8 and odd ones at 3.4, so long and short rays alternate. Index
 * 3, for example, is a short ray at 90 degrees. The count must stay even, or two long rays end up
 * side by side.
 */
const rays = Array.from({ length: 12 }, (_, index) => (
  <path key={index} d={index % 2 ? 'M12 9.5V3.4' : 'M12 9.5V1.8'} transform={`rotate(${index * 30} 12 12)`} />
))

/** Provider logos without a background. Those drawn in `currentColor` work in light and dark mode. */
export const glyphs = {
  ClaudeLogo: mark(
    24,
    <g stroke="#D97757" strokeWidth="2.1" {...round}>
      {rays}
    </g>,
  ),
  CodexLogo: mark(
    24,
    <g stroke="currentColor" strokeWidth="2" {...round}>
      <path d="M12 2.5 20.2 7.2v9.6L12 21.5l-8.2-4.7V7.2z" />
      <path d="m8.5 9.5 2.7 2.5-2.7 2.5M13 14.8h3" />
    </g>,
  ),
  CopilotLogo: mark(
    24,
    <g stroke="currentColor" strokeWidth="2" {...round}>
      <path d="M3 13c0-6 3-9 9-9s9 3 9 9c0 4-4 7-9 7s-9-3-9-7Z" />
      <path d="M12 5v4.5M5 11.5c2-1.5 5-1.5 7-1.5s5 0 7 1.5M9.5 14v2M14.5 14v2" />
    </g>,
  ),
  CursorLogo: mark(
    24,
    <>
      <path
        d="M12 2.5 20.5 7.25v9.5L12 21.5l-8.5-4.75v-9.5z"
        stroke="currentColor"
        strokeWidth="1.8"
        strokeLinejoin="round"
      />
      <path d="M4.5 7.8h15.2L12 20.5V12z" fill="currentColor" />
    </>,
  ),
  MuseLogo: mark(
    24,
    <path
      d="M2.5 15.5C3.5 8 6.5 5 9 7.5c3 3 4 9.5 7.5 9.5 4 0 5-4.5 3.8-8C18.5 4 13.5 6 11.5 10 9.5 14 8 17 5.5 17c-1.7 0-2.8-.8-3-1.5Z"
      stroke="#0A7CFF"
      strokeWidth="2.2"
      {...round}
    />,
  ),
  OpenClawLogo: mark(
    16,
    <>
      <path d="M6.3 4.6 5 2.3M9.7 4.6 11 2.3" stroke="#FF6B5A" strokeWidth="0.8" strokeLinecap="round" />
      <path
        d="M3.9 6.4C1.4 5.7.7 8 1.6 9.6c.5-1 1.4-1.3 2.6-1zM12.1 6.4c2.5-.7 3.2 1.6 2.3 3.2-.5-1-1.4-1.3-2.6-1z"
        fill="#FF6B5A"
      />
      <path
        d="M8 4c3 0 4.6 2.2 4.6 4.7 0 2.6-1.5 4.3-2.9 4.8v1.3H8.8v-1.1H7.2v1.1h-.9v-1.3c-1.4-.5-2.9-2.2-2.9-4.8C3.4 6.2 5 4 8 4Z"
        fill="#E8453A"
      />
      <g fill="#050810">
        <circle cx="6.3" cy="7.7" r="0.95" />
        <circle cx="9.7" cy="7.7" r="0.95" />
      </g>
      <g fill="#00E5CC">
        <circle cx="6.6" cy="7.4" r="0.35" />
        <circle cx="10" cy="7.4" r="0.35" />
      </g>
    </>,
  ),
  OpenCodeLogo: mark(
    24,
    <>
      <path d="M1.5 1.5h21v21h-21zM7.5 6v12h9V6z" fill="#656363" fillRule="evenodd" />
      <path d="M7.5 9h9v9h-9z" fill="#CFCECD" />
    </>,
  ),
  QwenPawLogo: mark(
    24,
    <g fill="#615CED">
      <ellipse cx="5" cy="11" rx="2.2" ry="2.9" transform="rotate(-20 5 11)" />
      <ellipse cx="9.3" cy="6" rx="2.2" ry="3.1" />
      <ellipse cx="14.7" cy="6" rx="2.2" ry="3.1" />
      <ellipse cx="19" cy="11" rx="2.2" ry="2.9" transform="rotate(20 19 11)" />
      <path d="M12 11.5c3 0 6 4 6 6.7 0 2-1.5 3-3.2 3-1.1 0-1.8-.4-2.8-.4s-1.7.4-2.8.4c-1.7 0-3.2-1-3.2-3 0-2.7 3-6.7 6-6.7Z" />
    </g>,
  ),
  ZCodeLogo: mark(24, <path d="M5 5h14L5 19h14" stroke="currentColor" strokeWidth="2" {...round} />),
  ZeroClawLogo: mark(
    24,
    <path d="M8 4 4.5 20M14 4l-3.5 16M20 4l-3.5 16" stroke="currentColor" strokeWidth="2" strokeLinecap="round" />,
  ),
}
