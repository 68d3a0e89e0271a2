import { labelColor } from './label-color.ts'

/** The coloured dot next to a label's name in a list. */
export const LabelDot = ({ color }: { color: string }) => (
  <span aria-hidden className="size-2 flex-none rounded-full" style={{ backgroundColor: labelColor(color) }} />
)
