/*
 * Drives the waiting hook through two list requests that the test answers by hand, with a fake
 * socket whose events it fires itself. `Probe` prints the hook's result, so the text of the output
 * shows whether a machine was accepted.
 */
import { withoutClient, WSContext } from '@quorvel/core/realtime/ws-context.ts'
import type { EventHandler } from '@quorvel/core/realtime/ws-client.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { InWindow, serveDirectory } from '../../actors/actors.test-support.tsx'
import { testCache } from '../../testing/test-cache.ts'
import { makeRuntime } from '../runtimes.test-support.tsx'
import { useNewMachine } from './use-new-machine.ts'

const Probe = () => <output>{useNewMachine('acme', 'mira') ?? 'waiting'}</output>

it('takes only a machine that comes while it waits, and misses none that comes during the first look', async () => {
  const desk = makeRuntime({ id: 'on-desk' })
  const shelf = makeRuntime({ id: 'on-shelf', daemon_id: 'shelf' })
  // Holds the resolver of each list request in the order of the calls, so its length also counts
  // the requests made so far.
  const answers: ((runtimes: AgentRuntime[]) => void)[] = []
  Object.assign(serveDirectory({}), {
    listRuntimes: () => new Promise<AgentRuntime[]>((resolve) => answers.push(resolve)),
  })
  const listeners = new Set<EventHandler>()
  const socket = {
    ...withoutClient,
    collabUrl: '',
    subscribe: (_type: string, listener: EventHandler) => {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
  const client = testCache()
  // An outdated cached list that doesn't contain the user's machine yet.
  client.setQueryData(runtimeKeys.listMine('acme'), [])
  const { getByRole } = await render(
    <InWindow client={client}>
      <WSContext value={socket}>
        <Probe />
      </WSContext>
    </InWindow>,
  )
  const shown = getByRole('status')
  await expect.poll(() => answers.length).toBe(1)
  // The first request is still open here, so the hook can only note the event. The second request
  // awaited below shows that the event was not lost.
  for (const listener of listeners) listener({})
  answers[0]!([desk])
  await expect.poll(() => answers.length).toBe(2)
  await expect.element(shown).toHaveTextContent('waiting')

  const starting = makeRuntime({ id: 'starting', daemon_id: 'attic', status: 'offline' })
  const ofBob = makeRuntime({ id: 'of-bob', daemon_id: 'den', owner_id: 'bob' })
  // `desk` was in the first answer, `starting` is offline and `ofBob` has another owner, so the
  // hook must pass over three entries before it takes `shelf`.
  answers[1]!([desk, starting, ofBob, shelf])
  await expect.element(shown).toHaveTextContent('on-shelf')
})
