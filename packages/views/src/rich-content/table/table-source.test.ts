import { expect, it } from 'vitest'
import { tableMarkdownFromSource, writeTableTexts } from './table-source.ts'

const copy = (source: string, rendered = source, part = '| a') => {
  const start = rendered.indexOf(part)
  return tableMarkdownFromSource(source, rendered, start, rendered.length)
}

it('copies a table as its author wrote it, not as it was prepared for drawing', () => {
  const source = '| x |\n| - |\n\n| a | b |\n| --- | --- |\n| QRV-1 | www.example.com |'
  const rendered = source
    .replace('QRV-1', '[QRV-1](mention://issue/QRV-1)')
    .replace('www.example.com', '[www.example.com](http://www.example.com)')
  expect(copy(source, rendered)).toBe('| a | b |\n| --- | --- |\n| QRV-1 | www.example.com |')
  // If the tables of both texts don't match, the rendered text is used.
  expect(copy('no table', '| a |\n| - |')).toBe('| a |\n| - |')
  expect(tableMarkdownFromSource(source, source)).toBe('')
})

it.each([
  ['> | a |\n> | - |\n> | b |'],
  ['- x\n\n  > | a |\n  > | - |\n  > | b |'],
  ['> > | a |\n> > | - |\n>> | b |'],
  ['1. | a |\n   | - |\n   | b |'],
])('copies a table without the marks of what it stands in: %j', (source) =>
  expect(copy(source)).toBe('| a |\n| - |\n| b |'),
)

it('starts each line with a pipe, so that a terminal runs nothing of it', () => {
  expect(copy('a <?; b ?> | c\n- | -\nd | e', undefined, 'a')).toBe('| a <?; b ?> | c\n| - | -\n| d | e')
})

it('writes a table from its texts when it has no Markdown', () => {
  const rowText = [['a|b', '*c*\nd']]
  expect(writeTableTexts({ headerText: ['x', 'y'], rowText })).toBe('| x | y |\n| --- | --- |\n| a\\|b | \\*c\\* d |')
  expect(writeTableTexts({ headerText: [], rowText })).toBe('| a\\|b | \\*c\\* d |\n| --- | --- |')
})
