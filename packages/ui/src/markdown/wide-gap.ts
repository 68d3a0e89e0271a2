/**
 * Blanks that are at least 40 columns wide, between words of a line. They could move a part of a command out of sight, so code that
 * has them is wrapped.
 */
export const wideGap = /\S(?:[^\S\t\r\n]{0,7}\t|(?:[^\S\t\r\n]|[\u115F\u1160\u2800\u3164\uFFA0]){8}){5}[^\S\r\n]*\S/
