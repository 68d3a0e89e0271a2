/** The milliseconds of a server's timestamp, for sorting. 0 if it is missing or invalid. */
export const timeOf = (time: string | null | undefined): number => Date.parse(time ?? '') || 0
