import { expect, test } from 'vitest'
import { startApplication } from './support/application.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

test('a start asks for nothing twice, and the terminal says in plain lines what it asked for', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await page.locator('[data-peek-target]').first().waitFor()
  await application.quit()

  // The second start has no token in its settings, so it must use the stored session, as usual.
  const again = await application.startAgain({ server: { ...server, token: '' } })
  // The cards request these summaries after they have been rendered.
  await until('the last answer', () => again.log.includes('← 200 /api/pull-request-summaries'))

  const lines = /^\[renderer info\] [\d:.]{12} \[api\] → GET (\S+) \{rid: \w+\} \(\S+:\d+\)$/gm
  const read = [...again.log.matchAll(lines)].map(([, path]) => path)
  expect(read).toContain('/api/me')
  // Data that arrived before the realtime connection is requested again, because the page has missed the events about later
  // changes.
  const [early = ''] = again.log.split('[ws] connected')
  const twice = read.filter((path, at) => read.indexOf(path) !== at)
  expect(twice.filter((path) => !early.includes(`← 200 ${path} `))).toEqual([])
})
