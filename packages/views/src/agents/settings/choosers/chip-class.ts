import { cn } from '@quorvel/core/lib/cn.ts'

/** Keeps a value that can only be read in line with the chips around it. */
export const CHIP_INSET_CLASS = 'px-1.5'

/** A value in an agent's panel that opens a chooser. Only its tint under the pointer says that it is a button. */
export const CHIP_CLASS = cn(
  CHIP_INSET_CLASS,
  'inline-flex max-w-full min-w-0 cursor-pointer items-center gap-1.5 overflow-hidden rounded-sm py-1 text-left',
  'transition-colors hover:bg-accent data-popup-open:bg-accent',
)

/** The logos that a machine's row shows before it counts the rest. */
export const MACHINE_PROVIDER_PREVIEW = 4
