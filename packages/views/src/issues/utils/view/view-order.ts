/** The issues as a view shows them: its columns from left to right, each from top to bottom. */
export type ViewOrder = readonly (readonly string[])[]

/** Brings an issue on screen that a virtual list may not have drawn. */
export type Reveal = (issueId: string) => void
