import { addRunningWrite } from '@quorvel/core/api/running-writes.ts'
import { storeSessionToken } from '@quorvel/core/platform/session-token.ts'
import { registerText } from '@quorvel/ui/lib/typed-text.ts'
import { expect, it, onTestFinished, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useQuestionAtClose } from './question-at-close.ts'

it('closes the window by a second attempt when there was nothing to ask', async () => {
  storeSessionToken(localStorage, 'token')
  const closeWindow = vi.fn()
  vi.stubGlobal('desktopAPI', { closeWindow, onQuitRequest: () => () => {} })
  let isChanged = true
  const ask = (proceed: () => void) => {
    isChanged = false
    proceed()
  }
  onTestFinished(registerText({ isChanged: () => isChanged, ask }))
  await renderHook(useQuestionAtClose)
  const attempt = new Event('beforeunload', { cancelable: true })
  window.dispatchEvent(attempt)
  expect(attempt.defaultPrevented).toBe(true)
  // The system ignores a second attempt before it knows that the first one was prevented.
  expect(closeWindow).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(closeWindow).toHaveBeenCalledOnce())
})

it('waits for a change on its way to the server before it closes the window', async () => {
  const closeWindow = vi.fn()
  vi.stubGlobal('desktopAPI', { closeWindow, onQuitRequest: () => () => {} })
  await renderHook(useQuestionAtClose)
  const response = Promise.withResolvers<void>()
  addRunningWrite(response.promise)
  const attempt = new Event('beforeunload', { cancelable: true })
  window.dispatchEvent(attempt)
  expect(attempt.defaultPrevented).toBe(true)
  response.resolve()
  expect(closeWindow).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(closeWindow).toHaveBeenCalledOnce())
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true)
})
