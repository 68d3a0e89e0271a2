/*
 * Tells whether the user has an onboarding date; false without a user.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'

export const useHasOnboarded = (): boolean => useAuthStore(({ user }) => Boolean(user?.onboarded_at))
