import { labelColor } from './label-color.ts'

/** A label's colour before its name, in lists that are read. */
export const LabelDot = ({ color }: { color: string }) => (
  <span aria-hidden className="size-2 flex-none rounded-full" style={{ backgroundColor: labelColor(color) }} />
)
