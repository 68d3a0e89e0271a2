import { expect, it } from 'vitest'
import { retainModal } from './modal-registry.tsx'

const data = { issueId: '1' }

it('keeps a closing dialog with its contents, and begins each showing afresh', () => {
  const first = retainModal(null, 'issue-rename', data)
  expect(first).toEqual({ modal: 'issue-rename', data, sessionKey: 1, closing: false })
  expect(retainModal(first, 'issue-rename', data)).toBe(first)
  expect(retainModal(first, 'issue-rename', { ...data })).toMatchObject({ sessionKey: 2 })
  expect(retainModal(first, 'issue-set-parent', data)).toMatchObject({ modal: 'issue-set-parent', sessionKey: 2 })

  const closing = retainModal(first, null, undefined)
  expect(closing).toEqual({ ...first, closing: true })
  expect(retainModal(closing, null, undefined)).toBe(closing)
  expect(retainModal(closing, 'issue-rename', data)).toMatchObject({ sessionKey: 2, closing: false })
  expect(retainModal(null, null, undefined)).toBeNull()
})
