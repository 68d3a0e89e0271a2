/** The attribute with the issue's id on each card or row. The keyboard cursor and the side peek use it to find the element. */
export const PEEK_TARGET_ATTR = 'data-peek-target'

/**
 * The style of rows while the side peek shows their issue. The background is opaque, because some rows are sticky and others scroll below
 * them.
 */
export const PEEKED_ROW_CLASS =
  'data-peeked:bg-[color-mix(in_srgb,var(--brand)_6%,var(--background))] data-peeked:inset-shadow-[2px_0_0_var(--brand)]'

/** Returns the id of the issue whose card or row contains the event's target. */
export const issueIdAt = (target: EventTarget | null): string | null =>
  (target instanceof Element && target.closest(`[${PEEK_TARGET_ATTR}]`)?.getAttribute(PEEK_TARGET_ATTR)) || null
