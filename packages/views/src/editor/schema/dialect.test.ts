/*
 * Pins down the Markdown dialect of the codec in four tables of cases. The first holds texts in
 * their tidy form, which must survive parsing and writing unchanged, and the third pairs other
 * spellings with their tidy form. The second limits how far incomplete tables are filled, and the
 * last writes JSON that didn't come from the parser. The codec has no state, so all cases share
 * one and their order doesn't matter.
 */
import { expect, it } from 'vitest'
import { createDocumentCodec } from './create-document-codec.ts'

/**
 * The case about old files depends on this host name, because a plain link to it has to be
 * recognised as a file.
 */
const { parse, serialize } = createDocumentCodec({ cdnDomain: 'cdn.x.y' })

// A new case must already be spelled the way the writer does it, such as nested bullets indented
// by three spaces. The `replace` calls run while this list is built, so the changed text is both
// the input and the expected output: the last table cell gets a line break before its picture, and
// the second file is named `a`.
it.each([
  ['headings', '# One\n\n###### Six #hash \\#'],
  ['marks', '**bold** *italic* ***both*** ~~struck~~ `code` ==marked== **a *b* c**'],
  ['marks within words', 'un*frigging*believable **中文。**后面 **“重要”**的'],
  ['marked code', '**`npm`** [`a()`](/b)'],
  ['links', '[a](/b) [c](</d e> "f \\"g\\"") [h](x_(y)?a=b&c=d) [**bold** link](#i)'],
  ['bare addresses', 'https://x.y/__init__.py, (www.x.com) **ada@x.com** ./src/a_b.ts'],
  ['line breaks', 'a\nb\n\\\nc'],
  ['quotes', '> a\n>\n> > b\n>\n> - c'],
  ['two quotes in a row', '> a\n\n> b'],
  ['lists', '- a\n   - b\n      1. c\n- d\n   e\n\n   f'],
  ['two lists in a row', '- a\n\n* b\n\n1. c\n\n1) d\n\n1. e'],
  ['tasks', '- [ ] a\n- [x] b\n   - [ ] c\n- [ ]'],
  ['tasks among bullets', '- a\n- [x] b\n- c'],
  ['numbers', '9. a\n10. b\n\n    ```\n    c\n    ```\n\n    - d\n11. e'],
  ['items without text', '-\n- a\n\n1.'],
  ['items that begin with a block', '- ```js\n  a\n  ```\n- > b\n- # c\n- - d\n- ___\n- ![e](f.png)\n- \u{A0}\n\n   g'],
  [
    'every kind of block in an item',
    '- a\n\n   b\n\n   ```js\n     c\n\n   d\n   ```\n\n   > e\n\n   ---\n\n   | f |\n   | --- |\n   | g |\n\n   $$\n   h\n   $$\n\n   !file[i](/uploads/i)\n\n   ![j](k)',
  ],
  ['code', '```ts title="a b" {1,3}\nconst a = `b`\n\n\tc\n```'],
  ['code that holds fences', '`````\n```\n````\n`````'],
  ['code that holds a very long fence', `${'`'.repeat(200_001)}\n${'`'.repeat(200_000)}\n${'`'.repeat(200_001)}`],
  ['empty code', '```\n\n```'],
  ['code within a line', '``a`b`` `` ` `` ` `'],
  ['rules', 'a\n\n---\n\nb'],
  ['pictures', '![a \\[b\\]](</c d.png> "e")'],
  ['tables', '| a | b |\n| :-- | --: |\n| c \\| `d\\|e` | **f**<br>g<br />h ![i](j) |'.replace(' ![i]', '<br />![i]')],
  ['formulas', '$$\n\\frac{a}{b}\n\n  c\n$$\n\n$a_1 * b_1 \\{c\\}$ costs $5'],
  ['mentions', '[@Ada](mention://member/u1) [ABC-12](mention://issue/i1) [@a\\]b\\\\](mention://squad/s1)'],
  ['slash commands', '[/review](slash://skill/s1) [a](slash://other/b)'],
  ['files', '!file[a \\[b\\].pdf](/uploads/a.pdf)\n\nsee !file[a\\](/uploads/a.pdf)'.replace('a\\](', 'a](')],
  ['highlights', '==**a** `b==c` d== a == b ===='],
  ['empty paragraphs', 'a\n\n\u{A0}\n\nb'],
  ['footnotes', 'a[^1]\n\n[^1]: b *c*\nd'],
  ['comments', '<!-- a\n- b\n-->\n\nc <!-- *d* --> e'],
  ['collapsible parts', '<details>\n<summary>a *b*</summary>\n\n- c\n\n</details>'],
  ['what only looks like markup', '[draft] 2 * 3 * 4, snake_case, ~5 days, a < b && c, 50% #1 1.5 C:\\Users [x]'],
  ['lines that would begin a block', '\\# a\n\\- b\n1\\. c\n\\> d\n\\---\n\\=\n\\| - |\n\n\\[e]: f'],
  ['typed HTML', 'a \\<div> and Vec\\<T>'],
  ['addresses with signs of markup', 'https://x.y/?t=Zm9v==&b=$1$ https://x.y/a_b_(c)'],
  ['formulas that begin a line', '$$x$$ is\n\n$a$ is'],
  ['spaces that are not the usual one', '&#160;1 a\u00A0b'],
  ['files and addresses in collapsible parts', '<details>\nhttps://x.y\n\n!file[f](/uploads/f)\n\n</details>'],
])('keeps %s as they are written', (_, markdown) => {
  expect(serialize(parse(markdown))).toBe(markdown)
})

// By the count in `sparseTable`, the 33 short rows below the wide header lack 33 × 1999 = 65,967
// cells, far beyond the limit of 5000, so that table becomes plain text. In the last case each
// table lacks only 45 × 44 = 1980. Two of them add up to 3960, but a third would reach 5940, which
// is why the count has to span all tables with the same `env`.
it.each([
  ['a wide header', `${'a|'.repeat(2000)}\n${'-|'.repeat(2000)}\n${'a\n'.repeat(33)}`],
  ['a wide row', `a|b\n-|-\n${'a|'.repeat(2000)}\n${'a\n'.repeat(2000)}`],
  ['many tables', `${'a|'.repeat(45)}\n${'-|'.repeat(45)}\n${'a\n'.repeat(45)}\n`.repeat(70)],
])('fills only a few thousand missing cells of tables with %s', (_, markdown) => {
  // Counts the cells by their type names in the JSON. Without a table `match` returns null, which
  // counts as 0, so a text that stayed plain passes too.
  expect(JSON.stringify(parse(markdown)).match(/"table(?:Cell|Header)"/g)?.length ?? 0).toBeLessThan(12_000)
})

// Each case gives a name, the text as found and its tidy form. For example, the row `c` below a
// header of two cells comes back as `| c |  |`, with an empty cell added.
it.each([
  ['headings underlined', 'One\n===\n\nTwo\n---', '# One\n\n## Two'],
  ['headings closed', '## a ##', '## a'],
  ['other marks', '__a__ _b_ ~c~ <strong>d</strong> <i>e</i>', '**a** *b* ~~c~~ **d** *e*'],
  ['other bullets and loose lists', '+ a\n\n+ b\n  - c', '- a\n- b\n   - c'],
  [
    'items indented by their marker',
    '1. a\n\n   b\n2. c\n   ```\n   d\n   ```',
    '1. a\n\n   b\n2. c\n\n   ```\n   d\n   ```',
  ],
  ['indented code', 'a\n\n    b\n      c', 'a\n\n```\nb\n  c\n```'],
  ['tildes around code', '~~~ js  a="b" \nc\n~~~', '```js a="b"\nc\n```'],
  ['backticks beside tildes', '~~~ js ``` a\nc\n~~~', '```js a\nc\n```'],
  ['an open fence', '```\na', '```\na\n```'],
  ['hard breaks', 'a  \nb\\\nc<br>d', 'a\nb\nc\nd'],
  ['links by reference', '[a][b] [b]\n\n[b]: /c "d"', '[a](/c "d") [b](/c "d")'],
  ['addresses in angle brackets', '<https://x.y/a> <a@x.y>', 'https://x.y/a a@x.y'],
  ['pictures in a sentence', 'a ![b](c) d', 'a\n\n![b](c)\n\nd'],
  ['linked pictures', '[![a](b)](/c)', '![a](b)\n\n[a](/c)'],
  ['pictures as HTML', '<img width="9" alt="a" src="b?c&amp;d">', '![a](b?c&d)'],
  ['narrow tables', 'a|b\n-|:-:\nc', '| a | b |\n| --- | :-: |\n| c |  |'],
  ['formulas on one line', 'a\n$$b$$', 'a\n\n$$\nb\n$$'],
  ['files in a sentence of their own', 'a\n!file[b](https://x.y/b)\nc', 'a\n\n!file[b](https://x.y/b)\n\nc'],
  [
    'old files and mentions',
    '[a.pdf](https://cdn.x.y/a.pdf)\n\n[@ id="u" label="Ada"]',
    '!file[a.pdf](https://cdn.x.y/a.pdf)\n\n[@Ada](mention://member/u)',
  ],
  ['a mention with brackets', '[@Ada [b]](mention://agent/g1)', '[@Ada \\[b\\]](mention://agent/g1)'],
  ['other HTML', '<div>\n*a*\n</div>', '\\<div>\n\\*a\\*\n\\</div>'],
  ['items without a first paragraph', '- - a\n- > b', '- - a\n- > b'],
  ['empty paragraphs from elsewhere', 'a\n\n&nbsp;\n\nb', 'a\n\n\u{A0}\n\nb'],
  ['empty ends', '&nbsp;\n\na\n\n&nbsp;', 'a'],
  ["marks that don't pair up", '**a </b>b** <b>c', '**a \\</b>b** \\<b>c'],
  ['definitions that no link uses', '[a]: /b "c"\n[d]: /e\n\n[d]', '\\[a]: /b "c"\n\n[d](/e)'],
  ['rows wider than their table', '| a |\n| - |\n| b | c\\|d |', '| a |  |\n| --- | --- |\n| b | c\\|d |'],
  ['escapes in addresses', 'https://x.y/a\\_b?c&amp;d &lt;www.x.y&gt;', 'https://x.y/a_b?c&d \\<www.x.y>'],
  ['addresses after an exclamation', 'a!https://x.y', 'a\\![https://x.y](https://x.y)'],
  ['items of items of nothing', '- - - a\n- * +', '- - - a\n- \u{A0}\n\n   - -'],
  ['pictures with markup in their names', '![a_*b* [@Ada](mention://member/u) $5](c)', '![a_b Ada \\$5](c)'],
  ["emphasis that isn't one", '** a** b * _c', '** a** b * _c'],
])('tidies %s once', (_, markdown, tidy) => {
  expect(serialize(parse(markdown))).toBe(tidy)
  // The tidy form must be stable, or a text would change again each time it is opened and saved.
  expect(serialize(parse(tidy))).toBe(tidy)
})

// These texts skip the parser, so they can hold what it wouldn't produce, such as spaces at the
// start of a line. Markdown drops those, so the writer encodes the first one: two spaces before
// `b` become `&#32;` and a plain space.
it.each([
  [
    'spaces at the ends of marks',
    [
      ['bold', 'a '],
      ['', 'b'],
      ['italic', ' c'],
    ],
    '**a** b *c*',
  ],
  ['spaces at the ends of a line', [['', ' a ']], 'a'],
  ['an indentation', [['', 'a:\n  b']], 'a:\n&#32; b'],
  ['an indentation of one space', [['', ' M a\n?? b']], '&#32;M a\n?? b'],
  ['em spaces and tabs', [['', '\u{2003}a*\n\u{2003}b\tc']], '\u{2003}a*\n\u{2003}b\tc'],
  ['nothing but spaces', [['', ' \n ']], ''],
  ['a mark over two lines', [['bold', 'a\nb']], '**a\nb**'],
  [
    'marks that overlap',
    [
      ['bold', 'a'],
      ['bold italic', 'b'],
      ['italic', 'c'],
    ],
    '<strong>a<em>b</em></strong><em>c</em>',
  ],
  [
    'an exclamation before a link',
    [
      ['', 'a!'],
      ['link', 'b'],
    ],
    'a\\![b](/c)',
  ],
  ['an address that nobody linked', [['', 'see https://x.y/_a_']], 'see https://x.y/_a_'],
])('writes %s', (_, texts, markdown) => {
  // Each pair holds mark names separated by spaces, and a text. `bold italic` gives two marks,
  // while an empty string gives none, because `filter(Boolean)` removes the empty name that
  // `split` returns. Links need an address, so they all get `/c`.
  const content = texts.map(([marks, text]) => ({
    type: 'text',
    text: text!,
    marks: marks!
      .split(' ')
      .filter(Boolean)
      .map((type) => ({ type, ...(type === 'link' && { attrs: { href: '/c' } }) })),
  }))
  expect(serialize({ type: 'doc', content: [{ type: 'paragraph', content }] })).toBe(markdown)
})
