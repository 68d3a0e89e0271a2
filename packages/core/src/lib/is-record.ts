/** Whether an unknown value is a plain object: not null and not an array. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** The value if it is a plain object, otherwise an empty one. For reading the fields of unknown data. */
export const recordOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})
