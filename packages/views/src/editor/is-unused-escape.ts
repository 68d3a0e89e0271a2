/**
 * Whether Escape is meant for the surroundings of a field and not for a menu or an input method. An editor without
 * an open menu also calls `preventDefault`, but loses its focus.
 */
export const isUnusedEscape = ({ key, isComposing, defaultPrevented, target }: KeyboardEvent): boolean =>
  key === 'Escape' &&
  !isComposing &&
  !(defaultPrevented && target instanceof Node && target.contains(document.activeElement))
