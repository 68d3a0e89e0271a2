/** Whether the autopilots page shows the wakeups of issues instead of its autopilots. */
export const isWakeupsTab = (searchParams: URLSearchParams): boolean => searchParams.get('tab') === 'wakeups'

/** The autopilots page with that tab. */
export const wakeupsHref = (autopilotsPath: string): string => `${autopilotsPath}?tab=wakeups`
