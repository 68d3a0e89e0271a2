/**
 * How long tests wait for a condition before they fail. It allows for slow machines, so tests should not set
 * limits of their own.
 */
export const waitLimit = 15_000
