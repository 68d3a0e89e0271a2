/** A place in a text that does not depend on an editor's positions, so that it can be named before there is an editor. */
export interface TextAnchor {
  /** Index of a top-level block. */
  block: number
  /** How many characters other than white space come before the place in that block, in UTF-16 units. */
  offset: number
  /** 1: just before the character at `offset`. Any other value: just after the character before it. */
  bias: number
}
