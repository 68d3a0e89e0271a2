/*
 * Hashes passwords with scrypt as `salt:hash`. A check repeats this with the stored salt and
 * compares both strings in constant time.
 */
import { scryptSync, timingSafeEqual } from 'node:crypto'

export const hashPassword = (password: string, salt: string): string =>
  `${salt}:${scryptSync(password, salt, 32).toString('hex')}`

export function isPassword(password: string, stored: string | undefined): boolean {
  if (!stored) return false
  const [salt = ''] = stored.split(':')
  return timingSafeEqual(Buffer.from(hashPassword(password, salt)), Buffer.from(stored))
}
