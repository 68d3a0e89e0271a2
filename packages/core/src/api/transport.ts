import type { Http } from './http.ts'

/** How requests travel. */
export class Transport {
  forOneCall(): Http {
    throw new Error('The transport is not built yet')
  }
}
