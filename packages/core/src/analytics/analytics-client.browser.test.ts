/*
 * Runs the real analytics client in a browser with a replaced fetch, and reads what it would send.
 * Two clients are started with the same key but different hosts, and each event must arrive at its
 * own host with the mail address removed.
 */
import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => vi.unstubAllGlobals())

it('reports to the project of each server, without personal data', async () => {
  // The service's client sends nothing for bots, and takes a headless browser for one. It checks this once, when it
  // loads.
  for (const [name, value] of Object.entries({ userAgent: 'Mozilla/5.0', webdriver: false, userAgentData: undefined }))
    Object.defineProperty(navigator, name, { value, configurable: true })
  const sent: string[] = []
  // The body arrives compressed with gzip, so it must be unpacked before its text can be searched.
  vi.stubGlobal('fetch', async (address: string, { body }: { body: BodyInit }) => {
    const text = await new Response(new Response(body).body?.pipeThrough(new DecompressionStream('gzip'))).text()
    sent.push(`${address} ${text}`)
    return new Response('{}')
  })

  // Loaded only now, because a static import would run before the navigator is changed.
  const { startAnalyticsClient } = await import('./analytics-client.ts')
  for (const host of ['http://first.localhost', 'http://second.localhost']) {
    const client = startAnalyticsClient('key', host)
    const fault = { $exception_list: [{ type: 'Error', value: 'No mail for ann@example.test' }] }
    client.capture('$exception', fault, { send_instantly: true })
    // Otherwise the first client would still listen for the page's errors while the second one
    // runs.
    client.stopExceptionAutocapture()
  }
  await vi.waitFor(() => expect(sent).toHaveLength(2))
  expect(sent[0]).toMatch(/^http:\/\/first\.localhost\/.*No mail for \[email\]/)
  expect(sent[1]).toMatch(/^http:\/\/second\.localhost\/.*No mail for \[email\]/)
  expect(sent.join()).not.toContain('ann@')
})
