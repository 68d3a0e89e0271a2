/**
 * For a row or a card. A text that is cut short can be scrolled by script, so the browser keeps a scroller and a layer for each. Among
 * hundreds that come and go, that is a good part of every frame.
 */
export const CLIPPED_TEXTS = '[&_.truncate]:min-w-0 [&_.truncate]:overflow-clip'
