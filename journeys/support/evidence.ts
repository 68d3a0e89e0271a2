import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, afterEach, beforeEach } from 'vitest'
import { places } from '../../scripts/places.mjs'

/**
 * Something that a journey has started. It is stopped when its test ends or, if it was started for the whole file,
 * after the last test.
 */
export interface Started {
  saveEvidence(folder: string): Promise<void>
  stop(): Promise<void>
}
const ofFile = new Set<Started>()
let current = ofFile

export const watchJourney = (started: Started): void => void current.add(started)

async function stopAll(all: Set<Started>): Promise<void> {
  await Promise.all([...all].map((started) => started.stop()))
  all.clear()
}

// These hooks are registered in each journey that imports this folder.
beforeEach(() => void (current = new Set()))
afterEach(async ({ task }) => {
  if (task.result?.state === 'fail') {
    const folder = join(places.data, 'failed', task.name.replace(/[^\p{L}\d]+/gu, '-'))
    let number = 0
    for (const started of [...ofFile, ...current]) {
      const own = join(folder, String(++number))
      mkdirSync(own, { recursive: true })
      await started.saveEvidence(own)
    }
    if (number) console.error(`Logs and pictures of "${task.name}" are in ${folder}`)
  }
  await stopAll(current)
  current = ofFile
})
afterAll(() => stopAll(ofFile))
