import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useQuestionAtClose } from '../bridges/question-at-close.ts'
import { AppCrashBoundary } from './app-crash-boundary.tsx'

it('still answers after a crash when the application asks whether it may quit', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const listeners = new Set<() => boolean>()
  vi.stubGlobal('desktopAPI', {
    onQuitRequest(listener: () => boolean) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  })
  function App({ crashes }: { crashes: boolean }) {
    useQuestionAtClose()
    if (crashes) throw new Error('No such tab')
    return 'Issues'
  }
  const page = (crashes: boolean) => (
    <AppCrashBoundary>
      <App crashes={crashes} />
    </AppCrashBoundary>
  )
  const screen = await render(page(false))
  await screen.rerender(page(true))
  await expect.element(screen.getByText('No such tab')).toBeVisible()
  await vi.waitFor(() => expect([...listeners].map((listener) => listener())).toEqual([false]))
})
