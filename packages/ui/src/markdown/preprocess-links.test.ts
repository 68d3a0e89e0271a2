import { expect, it } from 'vitest'
import { preprocessLinks } from './preprocess-links.ts'

it.each([
  ['an address', 'see https://x.y/a.', 'see [https://x.y/a](https://x.y/a).'],
  ['www', 'see www.x.com now', 'see [www.x.com](https://www.x.com) now'],
  ['e-mail', 'ask ada@x.com!', 'ask [ada@x.com](mailto:ada@x.com)!'],
  ['a path', 'open ./src/a.ts, ~/b.md', 'open [./src/a.ts](./src/a.ts), [~/b.md](~/b.md)'],
  ['bold', '**https://x.y**', '**[https://x.y](https://x.y)**'],
  ['struck', '~~https://x.y/a~~', '~~[https://x.y/a](https://x.y/a)~~'],
  ['highlighted', '==https://x.y==', '==[https://x.y](https://x.y)=='],
  [
    'between Chinese words',
    '请看https://x.y/a，再看https://b.c。',
    '请看[https://x.y/a](https://x.y/a)，再看[https://b.c](https://b.c)。',
  ],
  ['bold before Chinese', '**https://x.y/a**后面', '**[https://x.y/a](https://x.y/a)**后面'],
  ['in a narrow table', '|https://x.y|b|', '|[https://x.y](https://x.y)|b|'],
  ['with markup in it', 'https://x.y/__init__.py', '[https://x.y/\\_\\_init\\_\\_.py](https://x.y/__init__.py)'],
  ['with parentheses', 'https://x.y/a_(b)', '[https://x.y/a\\_(b)](https://x.y/a_(b))'],
  ['after an open bracket in the text', '[WIP] https://x.y', '[WIP] [https://x.y](https://x.y)'],
])('links %s', (_, text, linked) => expect(preprocessLinks(text)).toBe(linked))

it.each([
  ['names of files and sites', 'plan.md and example.com'],
  ['a written-out mail scheme', 'mailto:ada@x.com'],
  ['other schemes', 'ftp://x.y and ssh://git@x.y/a'],
  ['inline code', 'run `curl https://x.y` and ``a ` https://x.y``'],
  ['code over two lines', '`curl\nhttps://x.y`'],
  ['fenced code', '- a\n  ~~~\n  https://x.y\n\n  https://x.y\n  ~~~'],
  ['indented code', 'a\n\n    https://x.y\n'],
  ['formulas', '$x = https://x.y$ and $$\nhttps://x.y\n$$'],
  ['labels', '[see https://x.y now](https://b.c)'],
  ['targets', '[a](https://x.y) ![b](<https://x.y/a b> "c") [d][https://x.y]'],
  ['definitions', '[a]\n\n[a]: https://x.y "https://x.y"'],
  ['addresses in angle brackets', '<https://x.y> <ada@x.com> <https://x.y/a*>'],
  ['attributes', '<img src="https://x.y/a.png" alt=b>'],
  ['linked HTML', '<a href="https://x.y">https://x.y</a>'],
])('leaves %s alone', (_, text) => expect(preprocessLinks(text)).toBe(text))

it('finds code by its blocks, not by stray backticks', () => {
  expect(preprocessLinks('a ` b\n\nhttps://x.y ` c')).toContain('[https://x.y](https://x.y)')
  expect(preprocessLinks('```\n`\n```\nhttps://x.y `')).toContain('[https://x.y](https://x.y)')
  expect(preprocessLinks('\\`https://x.y\\`')).toContain('[https://x.y](https://x.y)')
})

it.each(['[', '`a', '<a ', '$ a', 'a.', '\\', 'https://x.y ', '**', '!file[\\', '(~/a', 'a@'])(
  'takes a long text made of "%s" in its stride',
  (piece) => {
    const started = performance.now()
    preprocessLinks(`https://x.y ${piece.repeat(200_000 / piece.length)}`)
    expect(performance.now() - started).toBeLessThan(2000)
  },
)
