/**
 * Whether Escape is meant for what surrounds a field, and not for a menu or an input method. An editor without an open menu takes the
 * event as well, but gives up its focus.
 */
export const isUnusedEscape = ({ key, isComposing, defaultPrevented, target }: KeyboardEvent): boolean =>
  key === 'Escape' &&
  !isComposing &&
  !(defaultPrevented && target instanceof Node && target.contains(document.activeElement))
