import { expect, it } from 'vitest'
import { createDocumentCodec } from './create-document-codec.ts'

const { parse, serialize } = createDocumentCodec({ cdnDomain: 'cdn.x.y' })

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
  ['items that begin with a block', '- ```js\n  a\n  ```\n- > b\n- # c\n- - d\n- ___\n- ![e](f.png)\n- &nbsp;\n\n   g'],
  [
    'every kind of block in an item',
    '- a\n\n   b\n\n   ```js\n     c\n\n   d\n   ```\n\n   > e\n\n   ---\n\n   | f |\n   | --- |\n   | g |\n\n   $$\n   h\n   $$\n\n   !file[i](/uploads/i)\n\n   ![j](k)',
  ],
  ['code', '```ts title="a b" {1,3}\nconst a = `b`\n\n\tc\n```'],
  ['code that holds fences', '`````\n```\n````\n`````'],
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
  ['empty paragraphs', 'a\n\n&nbsp;\n\nb'],
  ['footnotes', 'a[^1]\n\n[^1]: b *c*\nd'],
  ['comments', '<!-- a\n- b\n-->\n\nc <!-- *d* --> e'],
  ['collapsible parts', '<details>\n<summary>a *b*</summary>\n\n- c\n\n</details>'],
  ['what only looks like markup', '[draft] 2 * 3 * 4, snake_case, ~5 days, a < b && c, 50% #1 1.5 C:\\Users [x]'],
  ['lines that would begin a block', '\\# a\n\\- b\n1\\. c\n\\> d\n\\---\n\\=\n\\| - |\n\n\\[e]: f'],
  ['typed HTML', 'a \\<div> and Vec\\<T>'],
])('keeps %s as they are written', (_, markdown) => {
  expect(serialize(parse(markdown))).toBe(markdown)
})
