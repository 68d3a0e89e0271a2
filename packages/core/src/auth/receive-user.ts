import type { User } from '../types/user.ts'
import { useAuthStore } from './auth-store.ts'

/**
 * Copies the named fields of a response into the signed-in user. Other fields of the response may be older than those
 * in the store. Does nothing if the person has signed out since the request was sent.
 */
export function receiveUser(answer: User, fields: readonly (keyof User)[]): void {
  const session = useAuthStore.getState()
  if (session.user?.id !== answer.id) return
  session.setUser({ ...session.user, ...Object.fromEntries(fields.map((field) => [field, answer[field]])) })
}
