/*
 * Measures the panel with the document tree first and writing in a long document afterwards, one
 * after the other in a single test with a longer timeout.
 */
import '@quorvel/ui/styles.css'
import { measureDocWriting } from '@quorvel/views/docs/page/doc-writing.bench.tsx'
import { measureDocTree } from '@quorvel/views/frame/panels/docs/doc-tree.bench.tsx'
import { it } from 'vitest'
import { figure, median } from './figure.ts'

it('shows a large tree of documents, and writes in a long one', { timeout: 120_000 }, async () => {
  const { open, rename } = await measureDocTree()
  figure('Documents, tree of 1,000: the panel shows', open, 'ms', 500)
  figure('Documents, tree of 1,000: a new title shows', rename, 'ms', 50)

  const keys = await measureDocWriting()
  figure('Document of 20,000 words with 100 discussions: key to paint', median(keys), 'ms')
  // Takes the smallest value that at least 95 % of the keys don't exceed. For 30 keys, 28.5 is
  // rounded up to 29, and the 29th value has index 28.
  const percentile95 = keys.toSorted((one, other) => one - other)[Math.ceil(keys.length * 0.95) - 1]!
  figure('Document of 20,000 words with 100 discussions: key to paint, 95th percentile', percentile95, 'ms', 50)
})
