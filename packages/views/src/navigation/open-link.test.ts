import { expect, it } from 'vitest'
import { appPathOf } from './open-link.ts'

const origin = 'https://team.example'

it.each([
  { address: '/acme/issues/ABC-1?tab=runs#c1', path: '/acme/issues/ABC-1?tab=runs#c1' },
  { address: `${origin}/acme/docs/d1`, path: '/acme/docs/d1' },
  { address: '/issues/ABC-1', path: '/here/issues/ABC-1' },
  { address: '/acme', path: '/acme' },
  { address: 'https://elsewhere.example/acme/issues/ABC-1', path: undefined },
  { address: '//elsewhere.example/issues/ABC-1', path: undefined },
  { address: '/\\elsewhere.example/issues/ABC-1', path: undefined },
  { address: '/uploads/report.pdf', path: undefined },
  { address: '/acme/nowhere', path: undefined },
  { address: 'mailto:a@b.example', path: undefined },
])('leads $address to $path', ({ address, path }) => {
  expect(appPathOf(address, 'here', origin)).toBe(path)
})
