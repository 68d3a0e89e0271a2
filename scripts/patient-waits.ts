import { vi } from 'vitest'
import { waitLimit } from './wait-limit.ts'

type Limits = number | { interval?: number; timeout?: number }
const patient = (limits?: Limits) => (typeof limits === 'number' ? limits : { timeout: waitLimit, ...limits })

// Vitest has no setting for the time limits of these two functions, whose default is one second. The flag prevents wrapping
// them twice, because test files can share modules.
if (!('isPatient' in vi)) {
  const { waitFor, waitUntil } = vi
  Object.assign(vi, {
    isPatient: true,
    waitFor: (callback: () => unknown, limits?: Limits) => waitFor(callback, patient(limits)),
    waitUntil: (callback: () => unknown, limits?: Limits) => waitUntil(callback, patient(limits)),
  })
}
