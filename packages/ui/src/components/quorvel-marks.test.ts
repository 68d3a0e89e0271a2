import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, it } from 'vitest'
import { QuorvelStarRow } from './quorvel-stars.tsx'
import { QuorvelWordmark } from './quorvel-wordmark.tsx'

const delays = (markup: string) => [...markup.matchAll(/animation-delay:([\d.]+m?s)/g)].map(([, delay]) => delay)

it('is still unless it is told to come in', () => {
  const still = renderToStaticMarkup(createElement(QuorvelWordmark, { title: 'クォーベル' }))
  expect(still).toContain('aria-label="クォーベル"')
  expect(still).not.toMatch(/quorvel-write|quorvel-star-in|pathLength/)
  expect(delays(renderToStaticMarkup(createElement(QuorvelStarRow, { count: 4 })))).toEqual([])
})

it('staggers what comes in, the newest star after a pause', () => {
  const written = delays(renderToStaticMarkup(createElement(QuorvelWordmark, { writeDelayMs: 100 })))
  expect(written).toHaveLength('quorvel'.length + 1)
  expect(written[0]).toBe('100ms')
  const one = renderToStaticMarkup(createElement(QuorvelStarRow, { count: 1, join: true, delay: 1 }))
  expect(one).toContain('viewBox="0 0 100 100"')
  expect(delays(one)).toEqual(['1.3s'])
})
