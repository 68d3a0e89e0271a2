import { cn } from '@quorvel/core/lib/cn.ts'

/** Aligns read-only values with the text of the chips. */
export const CHIP_INSET_CLASS = 'px-1.5'

/** Trigger of every picker in the agent's properties panel. It has no border at rest, only a hover background. */
export const CHIP_CLASS = cn(
  CHIP_INSET_CLASS,
  'inline-flex max-w-full min-w-0 cursor-pointer items-center gap-1.5 overflow-hidden rounded-sm py-1 text-left',
  'transition-colors hover:bg-accent data-popup-open:bg-accent',
)

/** Provider logos shown per machine row. The rest is shown as "+N". */
export const MACHINE_PROVIDER_PREVIEW = 4
