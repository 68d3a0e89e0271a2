/*
 * Pins down the order of the file tree and the reason given for each refused path.
 */
import { expect, it } from 'vitest'
import { buildTree, filePathProblem, type FileTreeNode } from './file-paths.ts'

it('puts SKILL.md first, then folders, then files', () => {
  // Writes a folder as `name(children)`, so one string shows nesting and order. The nested
  // `a/SKILL.md` sorts after `b.md`: only the one at the root comes first.
  const told = (nodes: FileTreeNode[]): string =>
    nodes.map(({ name, children }) => (children.length > 0 ? `${name}(${told(children)})` : name)).join(' ')
  expect(told(buildTree(['z.txt', 'a/b.md', 'B.md', 'a/c/d.md', 'SKILL.md', 'a/SKILL.md']))).toBe(
    'SKILL.md a(c(d.md) b.md SKILL.md) B.md z.txt',
  )
  expect(buildTree([])).toEqual([])
})

it.each([
  ['  ', 'empty'],
  ['/a', 'absolute'],
  ['a/../b', 'double_dot'],
  ['a/..b', undefined],
  [' SKILL.md ', 'reserved'],
  ['skill.md', undefined],
  ['docs/SKILL.md', undefined],
  ['docs/x.md', 'exists'],
  ['docs', 'is_directory'],
  ['docs/x.md/y', 'under_file'],
])('checks the new path "%s": %s', (path, problem) => {
  expect(filePathProblem(path, ['SKILL.md', 'docs/x.md'])).toBe(problem)
})
