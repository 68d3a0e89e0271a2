/** A row of a thread, with a line that connects its avatar to the next one. */
export const messageLine =
  'group/row relative -mx-2 -mb-1 rounded-md px-2 pb-1 transition-colors duration-700 before:absolute before:-bottom-1.5 before:left-[19.5px] before:w-px before:bg-border last:before:hidden data-highlighted:bg-surface-selected first:group-data-highlighted/item:bg-surface-selected'

export const threadCard = 'rounded-card border border-surface-border bg-surface px-[15px] py-[13px]'
