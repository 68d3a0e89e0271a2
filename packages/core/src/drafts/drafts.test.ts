import { expect, it, vi } from 'vitest'
import { clearRegisteredWorkspaceDrafts, registerDraftCleanup, resetAllRegisteredDrafts } from './draft-cleanup.ts'
import { unsavedTextsOf, useUnsavedTextStore } from './unsaved-text-store.ts'
import { abortUpload, startUpload } from './upload-coordinator.ts'

it('tells how each upload ended, but not of one that was aborted', async () => {
  const answers = new Map<string, (end: 'lands' | 'fails') => void>()
  const uploadFile = ({ name }: File, _context: object, signal: AbortSignal) =>
    new Promise<{ id: string }>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason as Error))
      answers.set(name, (end) => (end === 'lands' ? resolve({ id: name }) : reject(new Error(end))))
    })
  const onSettled = vi.fn<(outcome: object) => void>()
  for (const name of ['first', 'second', 'aborted', 'signed out'])
    startUpload({ clientUploadId: name, file: new File(['words'], name), api: { uploadFile }, onSettled })
  abortUpload('aborted')
  resetAllRegisteredDrafts()
  for (const name of ['first', 'second']) {
    startUpload({ clientUploadId: name, file: new File(['words'], name), api: { uploadFile }, onSettled })
    answers.get(name)?.(name === 'first' ? 'lands' : 'fails')
  }
  await vi.waitFor(() => expect(onSettled).toHaveBeenCalledTimes(2))
  expect(onSettled.mock.calls).toEqual([
    [{ clientUploadId: 'first', status: 'uploaded', attachment: { id: 'first' } }],
    [{ clientUploadId: 'second', status: 'failed', error: new Error('fails') }],
  ])
})

it('clears the drafts of one workspace and of none, and leaves the others', () => {
  const resetInMemory = () => {}
  registerDraftCleanup({ storageKey: 'quorvel_issue_draft', workspaceScoped: true, resetInMemory })
  registerDraftCleanup({ storageKey: 'quorvel_feedback', workspaceScoped: false, resetInMemory })
  const keys = new Set(['quorvel_issue_draft:acme', 'quorvel_issue_draft:other', 'quorvel_feedback'])
  clearRegisteredWorkspaceDrafts({ removeItem: (key) => void keys.delete(key) }, 'acme')
  expect([...keys]).toEqual(['quorvel_issue_draft:other'])
})

it('discards an unsaved text that another editor has resumed and stored under a new key', () => {
  const { keep, drop } = useUnsavedTextStore.getState()
  keep('title:1:evening', { text: 'Mine', base: 'Old' })
  const [left] = unsavedTextsOf('title', '1')
  keep('title:1:morning', left!)
  drop('title:1:evening')
  drop(unsavedTextsOf('title', '1')[0]!.key)
  expect(unsavedTextsOf('title', '1')).toEqual([])
})
