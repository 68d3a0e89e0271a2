/*
 * Renders Markdown through RichContent in a browser and checks what appears: structure, exact
 * HTML, focus, layout and the order of words. `page` wraps a text in the providers it needs, and
 * `textIn` finds the drawn text again. The examples of the CommonMark specification are reduced by
 * `outline` and `squeezed` before they are compared, whereas later cases look at single details.
 * Cases for arriving texts rerender one mounted tree, because what React keeps between two states
 * matters there. Diagrams and formulas appear after the first render, so their checks poll.
 */
import spec from 'commonmark-spec/spec.txt?raw'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { findBuiltInTheme } from '@quorvel/core/appearance/themes/built-in-themes.ts'
import { ApiClient, setApiInstance } from '@quorvel/core/api/client.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { mountEditor } from '../editor/testing/mount-editor.ts'
import { normalizeDestination } from '../editor/attachments/attachment-url.ts'
import { RichContent } from './rich-content.tsx'

setApiInstance(new ApiClient(''))

const client = testCache()
/**
 * The phase matters: settled texts go through the cache of rendered Markdown, while streaming ones
 * are parsed each time and lose an incomplete link at their end.
 */
const page = (content: string, phase: 'settled' | 'streaming' = 'settled') => (
  <WindowProviders client={client} navigation={stillNavigation()} slug="acme">
    <RichContent content={content} phase={phase} />
  </WindowProviders>
)
/**
 * The plain-text fallback has the same class, so finding this element doesn't prove that the text
 * was formatted.
 */
const textIn = (container: Element) => container.querySelector<HTMLElement>('.written-content')!

/**
 * Tags whose nesting has to agree. Others, such as P or PRE, add only spaces around their content,
 * so `<p>a</p>` and a bare `a` count as equal.
 */
const compared = new Set('H1 H2 H3 H4 H5 H6 UL OL LI BLOCKQUOTE HR STRONG EM CODE A'.split(' '))

/** Returns the structure and text of a document, without elements that the application adds. */
function outline(node: Node): string {
  if (node instanceof Text) return node.data
  if (!(node instanceof Element) || node.matches('button, span.text-caption, .attachment-toolbar, script, style'))
    return ''
  const inner = Array.from(node.childNodes, outline).join('')
  // Takes the bare text, because the spans of highlighted code would otherwise put spaces between
  // the tokens.
  if (node.tagName === 'CODE') return ` <CODE> ${node.textContent} </> `
  // `squeezed` later turns this into a space, so a hard break equals a line break in the source.
  if (node.tagName === 'BR') return '\n'
  if (node.tagName === 'IMG') return ` [img ${node.getAttribute('alt') ?? ''}] `
  if (!compared.has(node.tagName)) return ` ${inner} `
  // `<h1>a <em>b</em></h1>` becomes `<H1> a <EM> b </> </>` once it is squeezed.
  if (node.tagName !== 'A') return ` <${node.tagName}> ${inner} </> `
  // Parsers differ in what belongs to a link that is never closed.
  return inner.trim() ? ` <A ${normalizeDestination(node.getAttribute('href') ?? '')}> ${inner} </> ` : ''
}
const squeezed = (text: string) => text.replace(/\s+/g, ' ').trim()

/** Examples that are rendered differently on purpose: plain URLs become links, incomplete tags are text, and CDATA is removed. */
const exceptions = new Set([156, 157, 158, 180, 491, 602, 608, 611, 612, 629])

it('renders the examples of the Markdown standard as it says', async () => {
  // In the specification, a line with a single dot separates the Markdown from its HTML, and an
  // arrow stands for a tab. Each match becomes a pair of these two texts.
  const examples = Array.from(spec.matchAll(/^`{32} example\n([^]*?)^\.\n([^]*?)^`{32}$/gm), (match) =>
    match.slice(1).map((text) => text.replaceAll('→', '\t')),
  )
  // If the pattern stopped matching, the loop would compare nothing and the test would pass.
  expect(examples.length).toBeGreaterThan(600)
  const shown = await render(page(''))
  const different = []
  for (const [index, [markdown, html]] of examples.entries()) {
    await shown.rerender(page(markdown!))
    const expected = squeezed(outline(new DOMParser().parseFromString(html!, 'text/html').body))
    const drawn = squeezed(outline(textIn(shown.container)))
    // The specification counts its examples from 1 and `entries` counts from 0, hence the
    // addition.
    if (expected !== drawn && !exceptions.has(index + 1))
      different.push({ number: index + 1, markdown, expected, drawn })
  }
  // Differences are collected first, so that one run reports all of them.
  expect(different).toEqual([])
}, 60_000)

// Pairs of a text and its exact HTML, including attributes and spaces that `outline` ignores. In
// `from $5 to **$10**`, for example, the dollar signs must not enclose a formula, or the bold text
// would be lost.
it.each([
  ['a ==b **c**== `==d==`', 'a <mark>b <strong>c</strong></mark> <code>==d==</code>'],
  ['**重要。 **next **a. **b', '<strong>重要。</strong> next **a. **b'],
  ['a\nb', 'a<br>b'],
  ['a&#10;b', 'a b'],
  ['a<cite height="9000000">b</cite>', 'a<cite>b</cite>'],
  ['sleep <ms> && ls', 'sleep  &amp;&amp; ls'],
  ['<frameset> is obsolete', 'is obsolete'],
  ['\u2067\u2066b\u2069\u2066a\u2069\u2069 \u{E0061}🏴󠁧󠁢󠁥󠁮󠁧󠁿', 'ba 🏴󠁧󠁢󠁥󠁮󠁧󠁿'],
  ['from $5 to **$10**', 'from $5 to <strong>$10</strong>'],
  ['-v $PWD:$PWD "$A" "$@"', '-v $PWD:$PWD "$A" "$@"'],
  ['^a$|^b$', '^a$|^b$'],
  ['a:\n&#32; b  c', '<p style="white-space: break-spaces;">a:<br>  b  c</p>'],
  ['a:\n&#9;b', '<p style="white-space: break-spaces;">a:<br>\tb</p>'],
  [
    '<details open><summary>a</summary>\n\n**b**\n\n</details>',
    '<details open=""><summary>a</summary> <p><strong>b</strong></p></details>',
  ],
  [
    '[@Ann](mention://member/1) [/fix](slash://skill/2)',
    '<span class="mention" data-type="mention" data-mention-type="member" data-mention-id="1" data-label="Ann">@Ann</span> <span class="slash-command" data-type="slash-command" data-id="2" data-label="fix">/fix</span>',
  ],
])('draws %s', async (markdown, html) => {
  const { container } = await render(page(markdown))
  // Removes one surrounding paragraph to keep the rows short. A `<p>` with attributes doesn't
  // match, which is why the rows with `break-spaces` spell it out.
  expect(textIn(container).innerHTML.replace(/^<p>(.*)<\/p>$/s, '$1')).toBe(html)
})

it('can be copied into the editor with its mentions and tasks', async () => {
  const text = 'Ask [@Ann](mention://member/1)\n\n- [x] done\n- [ ] to do\n   - part'
  const { container } = await render(page(text))
  const { editor, markdown } = mountEditor('')
  // Pasting uses the editor's own rules for reading HTML, so this fails if the drawn attributes
  // and those that the editor expects drift apart.
  editor.view.pasteHTML(textIn(container).innerHTML)
  expect(markdown()).toBe(text)
})

it('lets a theme style the links of a text', async () => {
  const { container } = await render(page('[a](https://example.com)'))
  container.append(Object.assign(document.createElement('style'), { textContent: findBuiltInTheme('pop')!.css }))
  expect(getComputedStyle(container.querySelector('a')!).textDecorationThickness).toBe('3px')
})

it('lets no HTML of a text reach the page', async () => {
  // The blank lines end HTML blocks, so both block and inline HTML occur. `java&#10;script:`
  // contains an encoded line break, which browsers ignore in a scheme. An unclosed `<textarea>`
  // would swallow the rest as plain text, hence the check for `after` in bold.
  const hostile = `<div id="root" class="fixed" style="position:fixed" data-comment-content="1" onclick="alert(1)">a</div>

<img src="x:y" onerror="alert(1)"> <a href="javascript:alert(1)">b</a> <a href=" java&#10;script:alert(1)">c</a> <iframe src="/"></iframe>
<form action="/x"><input name="y"><button>d</button></form> <svg><script>alert(1)</script></svg>

<script>alert(1)</script>

b <textarea> **after**`
  const { container } = await render(page(hostile))
  const text = textIn(container)
  const markup = text.innerHTML
  expect(
    text.querySelectorAll('iframe, form, script, style, input, [id], [onclick], [onerror], [data-comment-content]')
      .length,
  ).toBe(0)
  // Looks for styles on `div` alone, because the renderer sets `white-space` on some paragraphs
  // itself.
  expect(text.querySelectorAll('.fixed, div[style]').length).toBe(0)
  // Both links remain as elements without an address, so their words stay readable.
  expect(Array.from(text.querySelectorAll('a'), (link) => link.getAttribute('href'))).toEqual([null, null])
  expect(markup).toContain('<strong>after</strong>')
})

it('leads from a footnote to its text and back, and numbers them as they are referred to', async () => {
  // The definitions are in the opposite order to the references. `x` is referred to first and
  // therefore gets number 1, and `[^none]` has no definition and must not add an entry.
  const { container, getByRole } = await render(page('a[^x] b[^y] c[^none]\n\n[^y]: two\n[^x]: one\n\n    more'))
  expect(textIn(container).querySelector('.footnotes')?.textContent).toBe('onemore two ')
  await getByRole('button', { name: 'Footnote 2' }).click()
  expect(document.activeElement?.closest('li')?.textContent).toBe('two ')
})

it('shows a diagram only when all of its source has arrived', async () => {
  // A fence of four backticks isn't closed by three, so that line is still part of the source.
  const { container, rerender } = await render(page('````mermaid\ngraph TD\n```', 'streaming'))
  const isLive = () => container.querySelector('[data-rich-block-shell]') !== null
  expect([isLive(), container.querySelector('code')?.textContent]).toEqual([false, 'graph TD\n```'])
  // A closing fence may be indented by at most three spaces, so this one is content too.
  await rerender(page('````mermaid\ngraph TD\n     ````', 'streaming'))
  expect(isLive()).toBe(false)
  // Spaces after the closing fence are allowed. The phase is still "streaming", so it is the fence
  // that decides and not the end of the message.
  await rerender(page('````mermaid\ngraph TD\n```\n````  ', 'streaming'))
  expect(isLive()).toBe(true)
})

it('keeps what is above the first HTML of a message that is still arriving', async () => {
  const start =
    'a **b** \\* ![c](/d.png) [@Ann](mention://member/1)\n\n| e |\n| - |\n| f |\n\n```mermaid\ngraph TD\n```\n\nPress'
  const { container, rerender } = await render(page(start, 'streaming'))
  // Without the paragraphs inside the diagram's block, which change while the diagram loads.
  const parts = () =>
    Array.from(textIn(container).querySelectorAll(':scope > p, strong, .mention, table, [data-rich-block-shell]'))
  const before = parts()
  // Two paragraphs, the bold word, the mention, the table and the diagram.
  expect(before).toHaveLength(6)
  // The first tag makes `renderMarkdown` send the whole tree through `resolveHtml`, which must not
  // cause the earlier elements to be mounted anew.
  await rerender(page(`${start} <kbd>K</kbd>`, 'streaming'))
  expect(container.querySelector('kbd')).not.toBeNull()
  expect(parts()).toEqual(before)
  // `toEqual` would also accept new elements that look the same, so this compares their identity.
  expect(parts().every((part, index) => part === before[index])).toBe(true)
})

// In the first row the bracket starts at offset 4, so `See ` is left. `[1]` is closed and has no
// address, so it may be ordinary text. In a code block, a bracket is never taken for a link.
it.each([
  { arrived: 'See [the pl', shown: 'See' },
  { arrived: 'See [the plan](https://exa', shown: 'See' },
  { arrived: 'See [the plan](https://example.com)', shown: 'See the plan' },
  { arrived: 'See [1]', shown: 'See [1]' },
  { arrived: '```\n[1, 2', shown: '[1, 2' },
])('shows "$shown" when "$arrived" has arrived', async ({ arrived, shown }) => {
  const { container, rerender } = await render(page(arrived, 'streaming'))
  expect(textIn(container).textContent.trim()).toBe(shown)
  // Once the text is settled, nothing more will arrive, so the bracket is shown as written.
  await rerender(page('See [the pl'))
  expect(textIn(container).textContent.trim()).toBe('See [the pl')
})

it('leaves no gap below a diagram that is smaller than expected', async () => {
  const { container } = await render(page('```mermaid\nflowchart LR\n  a --> b\n```'))
  await expect.poll(() => container.querySelector('[data-dynamic-block] iframe')).not.toBeNull()
  const shell = container.querySelector<HTMLElement>('[data-rich-block-shell]')!
  // The shell must end up exactly as high as its content, without any height reserved for loading.
  expect(shell.offsetHeight).toBe((shell.firstElementChild as HTMLElement).offsetHeight)
})

it('shows the source of a text that it fails to render', async () => {
  const { container } = await render(
    <WindowProviders client={client} navigation={stillNavigation()} slug="acme">
      <RichContent content="[a](/uploads/b)" attachments={null as never} />
    </WindowProviders>,
  )
  expect(textIn(container).querySelector('pre')?.textContent).toBe('[a](/uploads/b)')
})

it('shows codes of characters that would reorder words', async () => {
  const { container } = await render(page('1 &#x202E;2 <b>&#8238;3</b>\n\n<p>4&#x202E;5</p>'))
  // 8238 is 202E in decimal, so both spellings mean the same character. Inline, each keeps the
  // spelling of its source, while the HTML block drops the character and yields `45`.
  expect(squeezed(textIn(container).textContent)).toBe('1 &#x202E;2 &#8238;345')
  const links = await render(page('[a](https://b.c/&#x202E;d) <a href="https://b.c/&#x202E;d">e</a>'))
  const addresses = Array.from(links.container.querySelectorAll('a'), (link) => link.getAttribute('href'))
  expect(addresses).toEqual(['https://b.c/d', 'https://b.c/d'])
})

// The HTML parser repeats unclosed tags in each paragraph that follows.
const unclosedTags = Array.from({ length: 30 }, (_, index) => `<b a${index}>`).join('')

// The first text has 6 × 40,000 = 240,000 characters and exceeds the limit of 200,000. The second
// is short and has to be stopped while it is rendered: 30 open tags in 300 paragraphs make about
// 9,000 elements. Their attributes differ because the HTML parser repeats at most three identical
// tags.
it.each([
  ['a text that is too long to format', '**a** '.repeat(40_000)],
  ['unclosed tags that would become thousands of elements', `${unclosedTags}${'c\n\n'.repeat(300)}`],
])('shows the source of %s', async (_, content) => {
  const { getByRole, container } = await render(page(content))
  await expect.element(getByRole('button', { name: 'Download as text' })).toBeVisible()
  expect(container.querySelector('strong, b')).toBeNull()
})

// The last address starts with a slash like the first, but two slashes lead to another host.
it.each([
  { href: '/uploads/plan.pdf', opens: true },
  { href: 'file:///bin/sh', opens: false },
  { href: '//elsewhere.example/plan.pdf', opens: false },
])('shows the card of $href, which opens: $opens', async ({ href, opens }) => {
  const card = `<div data-type="fileCard" data-href="${href}" data-filename="plan.pdf"></div>`
  const { container } = await render(page(card))
  // The name is shown in each case, and only the button depends on the address.
  expect([textIn(container).textContent, container.querySelector('button') !== null]).toEqual(['plan.pdf', opens])
})

it('says where a link leads while the pointer rests on it and the link exists', async () => {
  const { getByText, getByRole, rerender } = await render(page('[a link](https://team.example/a) to hover'))
  await getByText('a link', { exact: true }).hover()
  await expect.element(getByText('https://team.example/a')).toBeVisible()
  const copy = getByRole('button', { name: 'Copy link' })
  await expect.element(copy).toBeVisible()
  // The link disappears without any movement of the pointer, so the card can't rely on a pointer
  // event to close.
  await rerender(page('nothing to hover'))
  await expect.poll(() => copy.elements()).toEqual([])
})

it('keeps a formula from covering other texts', async () => {
  await import('@quorvel/ui/styles.css')
  const { container } = await render(
    <>
      {page('Do **not** pay')}
      {page(String.raw`$\smash{\rule[4em]{20em}{3em}}$`)}
    </>,
  )
  const word = container.querySelector('strong')!.getBoundingClientRect()
  const top = () => container.querySelector('.katex-rule')?.getBoundingClientRect().top
  // Until the formula is typeset, `top` returns undefined and the poll goes on. Only then does the
  // next check mean anything.
  await expect.poll(top).toBeLessThan(word.top)
  expect(document.elementFromPoint(word.x + 5, word.y + 5)?.tagName).toBe('STRONG')
})

it('keeps a formula from covering the word before it', async () => {
  await import('@quorvel/ui/styles.css')
  // `\llap` draws the rule to the left of its position without taking up width, so it lies over
  // the end of `not`.
  const { container } = await render(page(String.raw`Do **not**$\llap{\rule{1em}{1em}}$ pay`))
  await expect.poll(() => container.querySelector('.katex-rule')).not.toBeNull()
  const { right, bottom } = container.querySelector('strong')!.getBoundingClientRect()
  expect(document.elementFromPoint(right - 5, bottom - 8)?.tagName).toBe('STRONG')
})

// Each row names the word expected further left and the one further right. In right-to-left text,
// numbers separated by spaces would run backwards, as `8601 1117 947`, but here 947 has to stay on
// the left. The Hebrew sentence is read from the right, so Safari, which comes first, is on the
// right.
it.each([
  ['NO93 \u200F947 1117 8601\u200F', '947', '8601'],
  ['<p dir="rtl">947 1117 8601 NO93</p>', '947', '8601'],
  ['<div dir="rtl"><p>947 1117 8601 NO93</p></div>', '947', '8601'],
  ['<details open dir="rtl">947 1117 8601 NO93</details>', '947', '8601'],
  ['עובד עם Safari ולא עם Chrome', 'Chrome', 'Safari'],
])('displays the words of %j in the order in which they are read', async (content, left, right) => {
  await import('@quorvel/ui/styles.css')
  const { container } = await render(page(content))
  const text = document.createTreeWalker(textIn(container), NodeFilter.SHOW_TEXT).nextNode() as Text
  const leftOf = (word: string) => {
    // A range measures a word inside a text node, without an element around it that could change
    // the order.
    const range = document.createRange()
    range.setStart(text, text.data.indexOf(word))
    range.setEnd(text, text.data.indexOf(word) + word.length)
    return range.getBoundingClientRect().left
  }
  expect(leftOf(left)).toBeLessThan(leftOf(right))
})

it.each([
  ['inline formulas', String.raw`Let $f(x) = \sum_{i=1}^n a_i x^i$ be given. `, 400],
  [
    'equations',
    '$$\n\\begin{aligned} a &= \\frac{b}{2} \\\\ &= \\int_0^1 x\\,dx \\\\ &= \\sqrt{c} \\end{aligned}\n$$\n\n',
    100,
  ],
  ['matrices', String.raw`$\begin{pmatrix} 1 & 0 & 0 \\ 0 & 1 & 0 \\ 0 & 0 & 1 \end{pmatrix}$ `, 100],
])('typesets all %s of a text with hundreds of them', async (_, formula, count) => {
  // The inline formulas and matrices share one paragraph, while the blank line after each equation
  // makes it a block of its own.
  const { container } = await render(page(formula.repeat(count)))
  await expect.poll(() => container.querySelectorAll('.katex').length).toBe(count)
})

it.each([
  ['nested boxes', `$${String.raw`\boxed{`.repeat(60)}x${'}'.repeat(60)}$\n\n`.repeat(20)],
  ['wide matrices', `$\\begin{matrix}${'&'.repeat(600)}\\end{matrix}$\n\n`.repeat(45)],
])('typesets formulas with %s within seconds', async (_, content) => {
  await import('@quorvel/ui/styles.css')
  const { container } = await render(page(content))
  const unfinished = () => container.querySelectorAll('[data-type=inline-math]:not(:has(.katex))').length
  // Waits for the first formula, so that the five seconds below measure typesetting and not the
  // start.
  await expect.poll(() => container.querySelector('.katex')).not.toBeNull()
  await expect.poll(unfinished, { timeout: 5000 }).toBe(0)
})
