import { expect, it } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import { isDocNotFound, isDocRevisionConflict } from './doc-data.ts'
import { holdLiveDoc, isLiveDoc } from './live-docs.ts'

it('holds a document until each of its editors has let it go, once', () => {
  const [first, second] = [holdLiveDoc('doc'), holdLiveDoc('doc')]
  first()
  first()
  expect(isLiveDoc('doc')).toBe(true)
  second()
  expect(isLiveDoc('doc')).toBe(false)
})

it.each([
  { status: 409, body: { code: 'revision_conflict' }, conflict: true },
  { status: 409, body: { code: 'doc_merge_conflict' }, conflict: true },
  { status: 409, body: { code: 'taken' }, conflict: false },
  { status: 409, body: null, conflict: false },
  { status: 404, body: { code: 'revision_conflict' }, conflict: false },
])('reads a refused save: $status $body', ({ status, body, conflict }) => {
  const error = new ApiError('', status, '', body)
  expect(isDocRevisionConflict(error)).toBe(conflict)
  expect(isDocNotFound(error)).toBe(status === 404)
})
