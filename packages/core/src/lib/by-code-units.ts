/**
 * Compares two texts by code unit, for sorting ids, times and keys. Unlike with `localeCompare`, the order is the same
 * in every language.
 */
export const byCodeUnits = (one = '', other = ''): number => (one < other ? -1 : one > other ? 1 : 0)
