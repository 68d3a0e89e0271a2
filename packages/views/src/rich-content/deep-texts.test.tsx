/*
 * Renders texts that nest one construct hundreds or thousands of times, first with RichContent and
 * then in the editor. Neither may build an element tree of 600 levels or more. A case consists of
 * a label, the content, and a selector that must match before the depth is measured.
 */
import { ApiClient, setApiInstance } from '@quorvel/core/api/client.ts'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { mountEditor } from '../editor/testing/mount-editor.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { RichContent } from './rich-content.tsx'

setApiInstance(new ApiClient(''))

/**
 * Without a closing part the text ends at the x: nested('> ', 3) gives "> > > x", and
 * nested('<div>', 2, '</div>') gives "<div><div>x</div></div>".
 */
const nested = (open: string, depth: number, close = '') => `${open.repeat(depth)}x${close.repeat(depth)}`

/** The number of elements around the innermost one. */
function depthOf(root: Element): number {
  // The root counts as 0, so a paragraph in a div in the root has depth 2. Text nodes don't count.
  const depths = new Map<Element | null, number>([[root, 0]])
  // Parents come before their children.
  for (const element of root.querySelectorAll('*')) depths.set(element, depths.get(element.parentElement)! + 1)
  return Math.max(...depths.values())
}

// A page crashes when it lays out elements that are nested by the thousand.
it.each([
  ['formulas', `$y$\n\n$$\n${nested(String.raw`\frac{a}{`, 400, '}')}\n$$`, '.katex'],
  ['inline formulas', `$${nested(String.raw`\sqrt{`, 400, '}')}$ and $y$`, '.katex'],
  ['formulas without end', `$y$ $${nested(String.raw`\left(`, 9000, String.raw`\right)`)}$`, '.katex'],
  ['quotes', nested('> ', 2000), 'blockquote'],
  ['lists', nested('- ', 2000), 'li'],
  ['strong texts', nested('**a ', 1000, ' b**'), 'strong'],
  ['struck texts', nested('~a ', 1000, ' b~'), 's'],
  ['footnotes', `y[^a]\n\n${nested('[^a]: ', 3000)}`, '.footnotes'],
  ['HTML elements', nested('<div>', 2000, '</div>'), 'div div'],
  ['HTML marks', nested('<b><i>', 1000, '</i></b>'), 'b'],
  ['HTML tables', nested('<table><tr><td>', 300, '</td></tr></table>'), 'table'],
  ['collapsible parts', nested('<details open>\n\n', 500, '\n</details>'), 'details'],
  ['code', `\`\`\`js\n${nested('`${', 1000, '}`')}\n\`\`\``, '.hljs span'],
])('survives deeply nested %s', async (_, content, expected) => {
  const shown = await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="acme">
      <RichContent content={content} />
    </WindowProviders>,
  )
  // Content may appear later than the first render. Without this wait, an empty container would
  // pass the depth check.
  await expect.poll(() => shown.container.querySelector(expected)).not.toBeNull()
  const { editor } = mountEditor(content)
  expect(depthOf(shown.container)).toBeLessThan(600)
  expect(depthOf(editor.view.dom)).toBeLessThan(600)
})
