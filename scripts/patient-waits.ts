import { vi } from 'vitest'
import { waitLimit } from './wait-limit.ts'

type Limits = number | { interval?: number; timeout?: number }
const patient = (limits?: Limits) => (typeof limits === 'number' ? limits : { timeout: waitLimit, ...limits })

// Vitest has no setting for these two, and gives up after a second. Files that share their modules run this line again.
if (!('isPatient' in vi)) {
  const { waitFor, waitUntil } = vi
  Object.assign(vi, {
    isPatient: true,
    waitFor: (callback: () => unknown, limits?: Limits) => waitFor(callback, patient(limits)),
    waitUntil: (callback: () => unknown, limits?: Limits) => waitUntil(callback, patient(limits)),
  })
}
