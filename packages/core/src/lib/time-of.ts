/** Converts a timestamp from the server to milliseconds, for sorting. Returns 0 if it is missing or invalid. */
export const timeOf = (time: string | null | undefined): number => Date.parse(time ?? '') || 0
