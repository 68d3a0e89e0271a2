import { setWorkspaceListCache } from '@quorvel/core/paths/known-workspaces.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { QueryClient } from '@tanstack/react-query'
import { expect, it } from 'vitest'
import { appPathOf } from './open-link.ts'

const origin = 'https://team.example'
const cache = new QueryClient()
cache.setQueryData(workspaceKeys.list(), [{ slug: 'acme' }, { slug: 'here' }])
setWorkspaceListCache(cache)

it.each([
  { address: '/acme/issues/ABC-1?tab=runs#c1', path: '/acme/issues/ABC-1?tab=runs#c1' },
  { address: `${origin}/acme/docs/d1`, path: '/acme/docs/d1' },
  { address: '/issues/ABC-1', path: '/here/issues/ABC-1' },
  { address: '/acme', path: '/acme' },
  { address: '/nobody/issues/ABC-1', path: undefined },
  { address: `${origin}/community`, path: undefined },
  { address: `${origin}/docs/daemon`, path: undefined },
  { address: 'https://elsewhere.example/acme/issues/ABC-1', path: undefined },
  { address: '//elsewhere.example/issues/ABC-1', path: undefined },
  { address: '/\\elsewhere.example/issues/ABC-1', path: undefined },
  { address: '/uploads/report.pdf', path: undefined },
  { address: '/acme/nowhere', path: undefined },
  { address: 'mailto:a@b.example', path: undefined },
])('leads $address to $path', ({ address, path }) => {
  expect(appPathOf(address, 'here', origin)).toBe(path)
})
