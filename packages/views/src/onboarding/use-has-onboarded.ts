import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'

/** Whether the signed-in person has been through the first steps. */
export const useHasOnboarded = (): boolean => useAuthStore(({ user }) => Boolean(user?.onboarded_at))
