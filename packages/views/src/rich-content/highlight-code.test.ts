import { expect, it } from 'vitest'
import { highlightBlock, highlightCodeHtml, highlightToLines, languageForPath } from './highlight-code.ts'

it('takes a language by any of its names, and never guesses one', () => {
  const text = 'select 1 < 2'
  expect(highlightCodeHtml(text, ' SQL ')).toBe(highlightCodeHtml(text, 'sql'))
  expect(highlightCodeHtml(text, 'sql')).toContain('<span class="hljs-keyword">select</span>')
  for (const language of [undefined, '', 'no-such-language'])
    expect(highlightBlock(text, language)).toBe('select 1 &lt; 2')
  expect(highlightBlock('object A', 'scala')).toContain('hljs-keyword')
})

it.each([
  ['one long line', 'md', '[a]('.repeat(5000)],
  ['no signs', 'c', 'a\n'.repeat(10_000)],
  ['open brackets in many commands', 'console', `${'${'.repeat(15)}\n`.repeat(640)],
  ['scripts in scripts', 'html', '<script><style>`${\n'.repeat(1000)],
])('is quick with %s', (_, language, text) => {
  const start = performance.now()
  highlightBlock(text, language)
  expect(performance.now() - start).toBeLessThan(2000)
})

it('highlights the commands of a console, and the scripts and styles of HTML', () => {
  expect(highlightBlock('$ cd a\nb\n$ cd c', 'console')?.match(/hljs-built_in/g)).toHaveLength(2)
  expect(highlightBlock('<script>let a</script><style>a { color: red }</style>', 'html')).toMatch(
    /hljs-keyword">let.*hljs-attribute">color/,
  )
})

it('gives each line the tags of what it lies in', () => {
  const comment = (text: string) => `<span class="hljs-comment">${text}</span>`
  expect(highlightToLines('/* a\n\nb */', 'js')).toEqual([comment('/* a'), '', comment('b */')])
  expect(highlightToLines('a\r\n', 'text')).toEqual(['a\r', ''])
  expect(highlightToLines('')).toEqual([''])
})

it.each([
  ['src/app/Main.KT', 'kotlin'],
  ['docs/README.md', 'markdown'],
  ['.bashrc', undefined],
  ['Makefile', undefined],
  ['archive.tar.gz', undefined],
])('reads %s as %s', (path, language) => {
  expect(languageForPath(path)).toBe(language)
})
