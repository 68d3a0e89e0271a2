/** Limits a value to a range. If `least` is above `most`, `most` wins. */
export const clamp = (value: number, least: number, most: number): number => Math.min(Math.max(value, least), most)
