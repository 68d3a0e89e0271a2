import { labelColor } from '@quorvel/core/appearance/palette.ts'

/** A dot in the colour of a label or an option. */
export const ColorDot = ({ color }: { color: string }) => (
  <span
    aria-hidden
    className="size-2 flex-none rounded-full bg-muted-foreground"
    style={{ backgroundColor: labelColor(color) }}
  />
)
