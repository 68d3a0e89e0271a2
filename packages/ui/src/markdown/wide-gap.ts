const blank = String.raw`[^\S\t\r\n]|[\u115F\u1160\u2800\u3164\uFFA0]`
const eightColumns = String.raw`(?:(?:${blank}){0,7}\t|(?:${blank}){8})`

/**
 * Blanks that are at least 40 columns wide between words, or 64 before the first word of a line. They could move a part of a command
 * out of sight, so code that has them is wrapped.
 */
export const wideGap = new RegExp(String.raw`(?:\S${eightColumns}{5}|^${eightColumns}{8})[^\S\r\n]*\S`, 'm')
