/** Compares texts in the same way for every language, unlike `localeCompare`. For ids, times and keys. */
export const byCodeUnits = (one = '', other = ''): number => (one < other ? -1 : one > other ? 1 : 0)
