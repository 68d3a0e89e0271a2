/*
 * Tests the Markdown codec with generated input from both ends: a document must survive being
 * written and read, and a text must stop changing after one pass. Failure messages name the seed
 * that produced the input.
 */
import { Fragment, type Node } from '@tiptap/pm/model'
import { expect, it } from 'vitest'
import { randomDocument } from '../testing/random-document.ts'
import { randomText } from '../testing/random-text.ts'
import { createDocumentCodec } from './create-document-codec.ts'

const { parse, serialize, toNode } = createDocumentCodec()

/** Joins adjacent texts with the same marks, as the editor does. */
const joined = (node: Node): Node => (node.isLeaf ? node : node.copy(Fragment.from(node.children.map(joined))))

// Set ROUND_TRIPS=10000 to test more documents.
const count = Number(process.env['ROUND_TRIPS'] ?? 400)

const roundTrip = (seed: number) => {
  // Reading merges neighbouring texts with equal marks, so an unjoined document would differ from
  // its copy without any loss.
  const document = joined(toNode(randomDocument(seed)))
  const markdown = serialize(document.toJSON())
  const read = toNode(parse(markdown))
  return { seed, markdown, isSame: read.eq(document), document: document.toJSON(), read: read.toJSON() }
}

it(`writes ${count} random documents so that they read back as they were`, { timeout: 10_000 + count * 20 }, () => {
  expect(typeof window).toBe('undefined')
  // Stops at the first seed that fails. If none does, seed 0 is compared again below and passes.
  const lost = Array.from({ length: count }, (_, seed) => seed).find((seed) => !roundTrip(seed).isSame)
  const { seed, markdown, document, read } = roundTrip(lost ?? 0)
  expect(read, `document ${seed}:\n${markdown}`).toEqual(document)
})

it(`tidies ${count} random texts once, and loses no word of them`, { timeout: 10_000 + count * 20 }, () => {
  for (let seed = 0; seed < count; seed++) {
    const { text, words } = randomText(seed)
    const tidy = serialize(parse(text))
    expect(
      words.filter((word) => !tidy.includes(word)),
      `text ${seed}:\n${text}`,
    ).toEqual([])
    // The first pass may change the notation, but a second must return the identical string.
    expect(serialize(parse(tidy)), `text ${seed}:\n${text}`).toBe(tidy)
  }
})
