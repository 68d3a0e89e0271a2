import { useAuthStore } from './auth-store.ts'

const systemTimezone = () => new Intl.DateTimeFormat().resolvedOptions().timeZone

/** The time zone in which the person reads times: their own choice, else the system's. */
export const useViewingTimezone = (): string => useAuthStore((state) => state.user?.timezone) || systemTimezone()
