/**
 * They lie in the margin between the cards and the edge of their column, so that all cards are equally wide, and show under the pointer.
 * To be used with `overflow-scroll`, which keeps the margin where there is nothing to scroll.
 */
export const SLIM_SCROLL_BARS = [
  '[scrollbar-color:auto] [scrollbar-width:auto] [&::-webkit-scrollbar]:h-2 [&::-webkit-scrollbar]:w-1.5',
  '[&::-webkit-scrollbar-thumb]:rounded-full hover:[&::-webkit-scrollbar-thumb]:bg-foreground/20',
].join(' ')
