import type { JSONContent } from '@tiptap/core'
import { tests } from 'commonmark-spec'
import { expect, it } from 'vitest'
import { createDocumentCodec } from './create-document-codec.ts'

const { parse, serialize } = createDocumentCodec()

const textOf = (html: string) =>
  html
    .replace(/<[^>]*>/g, ' ')
    .replace(/&(lt|gt|quot|amp);/g, (_, name: string) => ({ lt: '<', gt: '>', quot: '"', amp: '&' })[name]!)

const wordsOf = ({ text = '', content = [] }: JSONContent): string => text + content.map(wordsOf).join('')

/** Addresses that end at a sign which Markdown allows in them: all characters stay, but the link is shorter. */
const shorterLinks = new Set([346, 480])

it.each(tests.filter(({ number }) => !shorterLinks.has(number)))(
  'reads example $number ($section) without losing a word, and tidies it once',
  ({ markdown, html }) => {
    const [text, shown] = [markdown, textOf(html)].map((one) => one.replaceAll('→', '\t')) as [string, string]
    const tidy = serialize(parse(text))
    const kept = (wordsOf(parse(text)) + JSON.stringify(parse(text)) + tidy).replace(/[\s\\]+|\\t/g, '')
    for (const word of shown.split(/\s+/)) expect(kept).toContain(word.replaceAll('\\', ''))
    expect(serialize(parse(tidy))).toBe(tidy)
  },
)
