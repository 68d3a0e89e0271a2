import { labelColor } from '@quorvel/core/appearance/palette.ts'

/** The dot next to a label or an option in the colour that people chose for it. */
export const ColorDot = ({ color }: { color: string }) => (
  <span
    aria-hidden
    className="size-2 flex-none rounded-full bg-muted-foreground"
    style={{ backgroundColor: labelColor(color) }}
  />
)
