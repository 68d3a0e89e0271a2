import { browserTimezone } from '../schedules/time-zones.ts'
import { useAuthStore } from './auth-store.ts'

/** The time zone in which times are shown: the person's setting, or the system's. */
export function useViewingTimezone(): string {
  const chosen = useAuthStore((state) => state.user?.timezone)
  return chosen?.trim() ? chosen : browserTimezone()
}
