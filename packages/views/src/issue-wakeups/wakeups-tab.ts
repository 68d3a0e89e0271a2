/** Whether the autopilots page shows the wakeups of issues instead of its autopilots. */
export const isWakeupsTab = (searchParams: URLSearchParams): boolean => searchParams.get('tab') === 'wakeups'

/** Returns the URL of the autopilots page with the wakeups tab open. */
export const wakeupsHref = (autopilotsPath: string): string => `${autopilotsPath}?tab=wakeups`
