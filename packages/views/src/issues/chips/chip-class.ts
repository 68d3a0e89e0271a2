/** The style of issues and projects that are mentioned in a text. Long titles are truncated. */
export const CHIP_CLASS = [
  'inline-flex h-5 max-w-[min(18rem,100%)] min-w-0 items-center gap-1 rounded-sm border border-border bg-surface px-1.5',
  'align-middle text-caption leading-none font-normal text-foreground',
].join(' ')

/** The style of the link around a chip. The link is as wide as the chip. */
export const CHIP_LINK_CLASS = 'inline-flex max-w-[min(18rem,100%)] min-w-0 rounded-sm align-middle no-underline'
export const CHIP_IN_LINK_CLASS = 'max-w-full cursor-pointer hover:bg-accent'
