/** How long a test waits for something before it fails: long enough for a busy machine, so no test sets a limit of its own. */
export const waitLimit = 15_000
