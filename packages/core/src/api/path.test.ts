import { describe, expect, it } from 'vitest'
import { path, queryString } from './path.ts'

describe('path', () => {
  it('keeps every value inside its segment', () => {
    expect(path`/api/issues/${'a/../b?c#d é'}/runs/${7}`).toBe('/api/issues/a%2F..%2Fb%3Fc%23d%20%C3%A9/runs/7')
    expect(path`/api/files/${'...'}`).toBe('/api/files/...')
  })

  it.each(['.', '..'])('refuses %s, which would lead elsewhere', (id) => {
    expect(() => path`/api/invitations/${id}`).toThrow('Not a path')
    expect(() => path`/api/invitations/${id}/accept`).toThrow('Not a path')
  })
})

it('writes a query in form encoding and leaves out what is undefined', () => {
  expect(queryString({ q: 'two words', after: 0, open: false, empty: '', none: undefined })).toBe(
    '?q=two+words&after=0&open=false&empty=',
  )
  expect(queryString({ none: undefined })).toBe('')
})
