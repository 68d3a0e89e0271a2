/*
 * Forks a real child process from a fixture script and checks a message round trip with a typed
 * array and the script's arguments, then that killing the child ends it and clears its pid.
 */
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { utilityProcess } from './utility-process.ts'

it('exchanges messages with a child process and ends it', async () => {
  const child = utilityProcess.fork(join(import.meta.dirname, '../fixture/utility.cjs'), ['--quick'])
  const answer = new Promise((resolve) => child.once('message', resolve))
  const samples = new Float32Array([0.5, -1])
  child.postMessage(samples)
  expect(await answer).toEqual({ data: samples, arguments: ['--quick'] })

  const ended = new Promise((resolve) => child.once('exit', resolve))
  child.kill()
  await ended
  expect(child.pid).toBeUndefined()
})
