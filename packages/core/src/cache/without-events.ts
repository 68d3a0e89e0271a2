/**
 * Query options for data that can change without a realtime event. It is refetched when a screen that shows it opens,
 * and when the window gets the focus. The short time avoids several requests for the same screen.
 */
export const withoutEvents = { staleTime: 5000, refetchOnWindowFocus: true }
