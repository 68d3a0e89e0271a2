import { browserTimezone } from '../schedules/time-zones.ts'
import { useAuthStore } from './auth-store.ts'

/** The time zone in which the person reads times: their own choice, else the machine's. */
export function useViewingTimezone(): string {
  const chosen = useAuthStore((state) => state.user?.timezone)
  return chosen?.trim() ? chosen : browserTimezone()
}
