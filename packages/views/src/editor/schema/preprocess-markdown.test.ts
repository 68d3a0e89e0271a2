import { expect, it } from 'vitest'
import { preprocessMarkdown } from './preprocess-markdown.ts'

const preprocess = (text: string | undefined, autolinkIssueIdentifiers = false) =>
  preprocessMarkdown(text, { cdnDomain: 'cdn.x.y', autolinkIssueIdentifiers })

it('brings old mentions into the present form and drops what the server noted', () => {
  expect(preprocess('<!-- channel-media id=1 -->![a](b) [@ id="u1" label="Ada"] [@ id="u1"]')).toBe(
    '![a](b) [@Ada](mention://member/u1) [@ id="u1"]',
  )
})

it('links identifiers for readers only, and never twice', () => {
  const text = 'ABC-1 at https://x.y/ABC-1'
  expect(preprocess(text)).toBe('ABC-1 at [https://x.y/ABC-1](https://x.y/ABC-1)')
  expect(preprocess(text, true)).toBe('[ABC-1](mention://issue/ABC-1) at [https://x.y/ABC-1](https://x.y/ABC-1)')
})

it('answers with an empty text where there is none', () => {
  expect([preprocess(''), preprocess(undefined)]).toEqual(['', ''])
})
