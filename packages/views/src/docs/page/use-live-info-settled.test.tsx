import type { DocCollabTicket } from '@quorvel/core/api/endpoints/collab-ticket.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { withoutClient, WSContext } from '@quorvel/core/realtime/ws-context.ts'
import { useLayoutEffect } from 'react'
import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { openFen } from '../../settings/settings.test-support.tsx'
import { prefetchDocLive } from '../live/live-info.ts'
import { useLiveInfoSettled } from './use-live-info-settled.ts'

const ws = { collabUrl: 'ws://127.0.0.1:9/collab', ...withoutClient }

it('shows a prefetched document at once when another one is open', async () => {
  const ticket: DocCollabTicket = { enabled: true, token: 't', document: 'd', expiresAt: '' }
  useFakeApi({ createDocCollabTicket: () => Promise.resolve(ticket) })
  const { inWindow } = openFen()
  const painted: [string, boolean][] = []
  const { rerender, result } = await renderHook(
    (docId: string | undefined = 'first') => {
      const isSettled = useLiveInfoSettled(docId)
      useLayoutEffect(() => void painted.push([docId, isSettled]), [docId, isSettled])
      return isSettled
    },
    { wrapper: ({ children }) => inWindow(<WSContext value={ws}>{children}</WSContext>) },
  )
  await expect.poll(() => result.current).toBe(true)
  await prefetchDocLive({ collabUrl: ws.collabUrl, docId: 'second', userId: 'u1' })
  await rerender('second')
  expect(painted.filter(([docId]) => docId === 'second')).toEqual([['second', true]])
})
