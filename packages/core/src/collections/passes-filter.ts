/** Whether a row passes one filter of a list: one of its `values` is among the `chosen` ones, or nothing is chosen. */
export const passesFilter = (chosen: readonly string[], ...values: readonly (string | null | undefined)[]): boolean =>
  chosen.length === 0 || values.some((value) => value && chosen.includes(value))
