/** Whether the autopilots page shows the wakeups of issues instead of its autopilots. */
export const isWakeupsTab = (searchParams: URLSearchParams): boolean => searchParams.get('tab') === 'wakeups'
