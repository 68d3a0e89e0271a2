/** Whether a row passes one filter of a list: it has one of the chosen values, or nothing is chosen. */
export const passesFilter = (chosen: readonly string[], ...values: readonly (string | null | undefined)[]): boolean =>
  chosen.length === 0 || values.some((value) => value && chosen.includes(value))
