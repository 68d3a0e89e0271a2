import { expect, it } from 'vitest'
import { normalizeHtmlPreviewAddress } from './html-preview-address.ts'
import { readHtmlPreviewLocationMessage, withLocationBridge } from './location-bridge.ts'
import { nextFitAttempt, readHtmlPreviewWidthMessage } from './viewport-width.ts'

it.each([
  ['s=overview', '?s=overview'],
  [' a.html?s=x ', '?s=x'],
  ['#top', '#top'],
  ['a.html', ''],
  ['', ''],
  ['?'.padEnd(3000, 'x'), '?'.padEnd(2048, 'x')],
])('takes %j as an address', (typed, address) => expect(normalizeHtmlPreviewAddress(typed, 'a.html')).toBe(address))

it.each([
  [{ type: 'location', value: '' }, true],
  [{ type: 'navigate', value: '?a' }, true],
  [{ type: 'navigate', value: '' }, false],
  [{ type: 'location', value: 'https://example.com' }, false],
  [{ type: 'location', value: '?'.padEnd(2049, 'x') }, false],
  [{ type: 'location', value: 3 }, false],
  [{ type: 'hash', value: '#a' }, false],
])('takes %j from a document: %s', (message, isTaken) => {
  const read = (marker: unknown) => readHtmlPreviewLocationMessage({ __quorvelHtmlLocation: marker, ...message })
  expect(read(1) !== undefined).toBe(isTaken)
  expect([read('1'), read(true)]).toEqual([undefined, undefined])
})

it('puts its script after the doctype, and lets no address end it', () => {
  const built = withLocationBridge(' <!-- a --> <!DOCTYPE html><p>b</p>', '?</script><b>')
  expect(built).toMatch(/^ <!-- a --> <!DOCTYPE html><script>/)
  expect(built.match(/<\/script>/g)).toHaveLength(1)
  expect(built).toMatch(/<p>b<\/p>$/)
})

it('bounds what a document says about its width', () => {
  const read = (report: object) => readHtmlPreviewWidthMessage({ __quorvelHtmlWidth: 1, type: 'width', ...report })
  expect(read({ doc: 'a', viewport: 400, needed: 800 })).toEqual({ doc: 'a', viewport: 400, needed: 800 })
  expect(read({ doc: 'a'.repeat(33), viewport: 400, needed: 800 })).toBeUndefined()
  expect(read({ doc: 'a', viewport: 400, needed: Infinity })).toBeUndefined()
})

it('tries a wider layout once for each document and place', () => {
  const report = { doc: 'a', viewport: 400, needed: 800 }
  const tried = { doc: 'a', stage: 400, width: 800, failed: false }
  expect(nextFitAttempt(undefined, report, 400)).toEqual(tried)
  expect(nextFitAttempt(undefined, { ...report, viewport: 390 }, 400)).toBeUndefined()
  expect(nextFitAttempt(undefined, { ...report, needed: 9000 }, 400)).toBeUndefined()
  expect(nextFitAttempt(tried, { ...report, viewport: 800 }, 400)).toEqual(tried)
  const failed = nextFitAttempt(tried, { ...report, viewport: 800, needed: 900 }, 400)
  expect(failed).toEqual({ ...tried, failed: true })
  expect(nextFitAttempt(failed, report, 400)).toEqual(failed)
  expect(nextFitAttempt(failed, { ...report, viewport: 500 }, 500)).toEqual({ ...tried, stage: 500 })
})
