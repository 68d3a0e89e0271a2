import { labelColor } from './label-color.ts'

/** A dot with the label's colour, for read-only lists. */
export const LabelDot = ({ color }: { color: string }) => (
  <span aria-hidden className="size-2 flex-none rounded-full" style={{ backgroundColor: labelColor(color) }} />
)
