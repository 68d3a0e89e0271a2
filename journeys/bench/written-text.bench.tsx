import { renderMarkdown } from '@quorvel/views/rich-content/render-markdown.tsx'
import { longText } from '@quorvel/views/editor/typing.bench.tsx'
import { expect, it } from 'vitest'
import { figure, median } from './figure.ts'

/** Measures without the cache, as for a message that is still arriving. */
function measure(text: string): number {
  const times = Array.from({ length: 5 }, () => {
    const begun = performance.now()
    renderMarkdown(text, '')
    return performance.now() - begun
  })
  return median(times)
}

it('turns a long text into elements', () => {
  const text = longText(50_000)
  expect(renderMarkdown('**a**', '').element).not.toBeNull()
  figure('50 KB of Markdown: text to elements', measure(text), 'ms', 300)
  figure('50 KB of Markdown with HTML: text to elements', measure(`${text}\n\n<b>x</b>`), 'ms', 300)
  figure('36 KB of asterisks: text to elements', measure('*a '.repeat(12_000)), 'ms', 300)
})
