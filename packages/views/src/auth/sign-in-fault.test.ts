import { expect, it } from 'vitest'
import { signInFault } from './sign-in-fault.ts'

it.each([
  { url: 'http://quorvel.example:8080', fault: 'needs_https' },
  { url: 'https://quorvel.example', fault: 'unreachable' },
  { url: 'http://localhost:8080', fault: 'unreachable' },
  { url: 'http://127.0.0.1:8080', fault: 'unreachable' },
])('explains that $url can not be reached: $fault', ({ url, fault }) => {
  expect(signInFault(new TypeError('Failed to fetch'), url)).toBe(fault)
})
