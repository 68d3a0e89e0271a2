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

  // Like most starts, this one finds its session stored.
  const again = await application.startAgain({ server: { ...server, token: '' } })
  // The cards ask for it: by then they are drawn.
  await until('the last answer', () => again.log.includes('← 200 /api/pull-request-summaries'))

  const lines = /^\[renderer info\] [\d:.]{12} \[api\] → GET (\S+) \{rid: \w+\} \(\S+:\d+\)$/gm
  const read = [...again.log.matchAll(lines)].map(([, path]) => path)
  expect(read).toContain('/api/me')
  expect(read.filter((path, at) => read.indexOf(path) !== at)).toEqual([])
})
