/** On the card or row of each issue, with its id. Keyboard and peek find an issue's element by it. */
export const PEEK_TARGET_ATTR = 'data-peek-target'

/** For rows that carry `data-peeked` while the peek shows their issue. The tint is opaque, since other rows scroll under some of them. */
export const PEEKED_ROW_CLASS =
  'data-peeked:bg-[color-mix(in_srgb,var(--brand)_6%,var(--background))] data-peeked:inset-shadow-[2px_0_0_var(--brand)]'

/** The issue whose card or row a press or a move falls on. */
export const issueIdAt = (target: EventTarget | null): string | null =>
  (target instanceof Element && target.closest(`[${PEEK_TARGET_ATTR}]`)?.getAttribute(PEEK_TARGET_ATTR)) || null
