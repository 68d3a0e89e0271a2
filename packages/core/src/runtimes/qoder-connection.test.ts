import { expect, it } from 'vitest'
import { parseQoderConnection, QODER_REGIONS } from '../api/endpoints/qoder.ts'
import { regionOf, repositoryKey, repositoryLabel, repositoryTokens, savedQoderInput } from './qoder-connection.ts'

it('finds the region of an address that is exactly its own', () => {
  const addresses = [QODER_REGIONS.cn, QODER_REGIONS.global, `${QODER_REGIONS.cn}/`, '']
  expect(addresses.map(regionOf)).toEqual(['cn', 'global', 'global', 'global'])
})

it('saves a connection again without touching its secrets', () => {
  const saved = { environment_id: 'e', has_token: true, repositories: ['r'], max_concurrency: 5 }
  expect(savedQoderInput(parseQoderConnection(saved), 'Cloud')).toEqual({
    name: 'Cloud',
    baseUrl: QODER_REGIONS.global,
    environmentId: 'e',
    qoderToken: '',
    maxConcurrency: 5,
    runTimeoutMinutes: 60,
  })
})

it('lists every repository that a connection is to keep', () => {
  expect(repositoryTokens(['a', 'b'], {})).toEqual({ a: '', b: '' })
  expect(repositoryTokens(['a', 'b'], { a: null, c: 'new', b: 'other', d: null })).toEqual({ b: 'other', c: 'new' })
})

it.each([
  [' https://code.example/Acme/Site.git// ', 'https://code.example/acme/site'],
  ['https://code.example/site.git.git', 'https://code.example/site.git'],
  ['https://code.example/site.GIT', 'https://code.example/site.git'],
])('knows %s as %s', (address, key) => {
  expect(repositoryKey(address)).toBe(key)
})

it('shortens the addresses of one code host', () => {
  const addresses = ['https://github.com/acme/site', 'http://github.com/acme/site', 'https://code.example/acme/site']
  expect(addresses.map(repositoryLabel)).toEqual(['acme/site', ...addresses.slice(1)])
})
