/*
 * Parses source files and resolves their selectors against the English texts. `visit` walks the
 * tree with a scope of lookup functions and passes each selector to `check`, which asks `faultIn`
 * about the known namespace, or about all of them if it is unknown. `faultIn` relies on `pathOf`
 * for the key and on `find` for the value. One test runs this on short snippets, the other on the
 * packages and the desktop app.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseSync } from 'vite'
import { expect, it } from 'vitest'
import applicationTexts from './en.ts'
import type { TextTree } from './join-fragments.ts'

/**
 * Selectors are loosely typed, so this test checks them. It follows `useT('namespace')` to each `t(($) => $.a.b)` and
 * looks up the key in English. If a lookup function is passed as an argument, or a selector is stored in a table, any
 * namespace may contain the key.
 */

const root = fileURLToPath(new URL('../../../../', import.meta.url))
const homes = ['packages', 'apps/desktop/src']

/** The package for project folders has its own translations and hook. */
const folders = 'ee-project-folders'
const folderTexts = join(root, 'packages/ee/src/project-folders/locales/en', folders, 'folders.json')
const english = { ...applicationTexts, [folders]: JSON.parse(readFileSync(folderTexts, 'utf8')) as TextTree }
/**
 * `useFoldersT` stands for a fixed namespace. An argument that is no literal, such as a variable,
 * has no `value`; the result is then undefined, and any namespace may match.
 */
const namespaceOf = ({ callee, arguments: given }: Node): string | undefined =>
  callee.name === 'useFoldersT' ? folders : given[0]?.value

/**
 * A syntax tree node, typed loosely because the fields depend on `type`. `start` is the offset in
 * the code, from which messages derive the line.
 */
interface Node {
  type: string
  start: number
  [field: string]: any
}
/** Namespaces by the name of the lookup function. Undefined if the function comes from elsewhere. */
type Scope = Map<string, string | undefined>

const isNode = (value: unknown): value is Node => typeof (value as Node | null)?.type === 'string'
/**
 * A field can hold one node or a list of them, so lists are flattened before everything else is
 * filtered out.
 */
const childrenOf = (node: Node) => Object.values(node).flat().filter(isNode)
const isSelector = (node: Node | undefined) =>
  node?.type === 'ArrowFunctionExpression' && node['params'][0]?.name === '$'

/** The property names in a selector, up to the first one that is only known at run time. */
function pathOf(selector: Node): { path: string[]; isWhole: boolean } {
  const path: string[] = []
  let isWhole = true
  // Runs from the last property back to `$`, hence `unshift`. `expression` leads through wrappers
  // such as casts and `!`.
  for (let node = selector['body'] as Node; node; node = node['object'] ?? node['expression']) {
    if (node.type !== 'MemberExpression') continue
    const name = node['computed'] ? node['property'].value : node['property'].name
    // What was collected so far stands behind the unknown name and is dropped. `$.a[x].b` gives
    // `['b']`, then `[]`, then `['a']`, with `isWhole` false.
    if (name === undefined) {
      path.length = 0
      isWhole = false
    } else path.unshift(String(name))
  }
  return { path, isWhole }
}

/**
 * Undefined as soon as one step is missing, also for an unknown namespace.
 */
const find = (namespace: string, path: string[]) =>
  path.reduce<unknown>(
    (tree, name) => (tree as TextTree | undefined)?.[name],
    (english as Record<string, TextTree>)[namespace],
  )

/** Returns an error message if a lookup fails in a namespace. */
function faultIn(namespace: string, selector: Node, options: Node | undefined): string | undefined {
  const { path, isWhole } = pathOf(selector)
  const key = [namespace, ...path].join('.')
  // A plural text has no entry under its plain key: `minutes_ago` is only found as
  // `minutes_ago_other`.
  const [found, counted] = [find(namespace, path), find(namespace, [...path.slice(0, -1), `${path.at(-1)}_other`])]
  // With a name known only at run time, all that can be checked is that the part before it exists.
  if (!isWhole) return found === undefined ? `${key}.… is not in English` : undefined
  if (found === undefined && counted === undefined) return `${key} is not in English`

  // Options from a variable or a call can't be read here, so the values count as given.
  if (options && options.type !== 'ObjectExpression') return undefined
  const given: (string | undefined)[] =
    options?.['properties'].map((property: Node) => property['key']?.name ?? property['key']?.value) ?? []
  // A spread has no key and may supply any value, so nothing can be reported as missing.
  if (given.includes(undefined)) return undefined
  if (found !== undefined && typeof found !== 'string' && !given.includes('returnObjects')) return `${key} is no text`
  // The name ends at a dot, because `{{user.name}}` needs the value `user`.
  const needed = [...String(found ?? counted).matchAll(/\{\{-?\s*([^,}.\s]+)/g)].map(([, name]) => name)
  // A key that exists only in plural forms needs `count` even if its text doesn't show the number,
  // because `count` selects the form.
  const missing = [...needed, ...(found === undefined ? ['count'] : [])].filter((name) => !given.includes(name))
  return missing.length > 0 ? `${key} needs ${[...new Set(missing)].join(', ')}` : undefined
}

function findFaults(file: string, code: string): string[] {
  const faults: string[] = []
  const check = (selector: Node, namespace: string | undefined, options?: Node) => {
    const answers = (namespace ? [namespace] : Object.keys(english)).map((name) => faultIn(name, selector, options))
    // A selector is wrong only if it fails in each namespace asked. With a known namespace that is
    // a single answer.
    if (answers.every((answer) => answer !== undefined))
      faults.push(
        `${file}:${code.slice(0, selector.start).split('\n').length}: ${namespace ? answers[0] : `$.${pathOf(selector).path.join('.')} is in no namespace`}`,
      )
  }
  const visit = (node: Node, outer: Scope): void => {
    let scope = outer
    // Functions and blocks get a copy, so names declared inside don't reach the code around them.
    if (/Function/.test(node.type) || node.type === 'BlockStatement') scope = new Map(outer)
    // A parameter hides an outer function of the same name. Where it comes from is unknown, so its
    // namespace is undefined.
    for (const param of node['params'] ?? []) for (const name of namesIn(param)) scope.set(name, undefined)
    // Written into the scope of the enclosing block without a copy, so the statements visited
    // after this one see the name.
    if (node.type === 'VariableDeclarator' && ['useT', 'useFoldersT'].includes(node['init']?.callee?.name))
      for (const name of namesIn(node['id'])) scope.set(name, namespaceOf(node['init']))

    if (node.type === 'CallExpression' && isSelector(node['arguments'][0])) {
      const [selector, options, ...rest] = node['arguments'] as Node[]
      const name = node['callee'].name ?? ''
      if (selector && scope.has(name)) {
        check(selector, scope.get(name), options)
        // The selector itself is left out. Visiting it would check it again below, against all
        // namespaces.
        for (const inner of [options, ...rest]) if (inner) visit(inner, scope)
        return
      }
    }
    // A selector outside of a known lookup call. The values are given elsewhere, and options of an
    // unknown type make `faultIn` skip them.
    if (isSelector(node)) check(node, undefined, { type: 'unknown', start: 0 })
    for (const child of childrenOf(node)) visit(child, scope)
  }
  visit(parseSync(file, code).program, new Map())
  return faults
}

/** The names that a parameter or declaration defines. */
function namesIn(pattern: Node): string[] {
  if (pattern.type === 'Identifier') return [pattern['name']]
  // In `{ t: given }` the new name is `given`, not `t`.
  if (pattern.type === 'Property') return namesIn(pattern['value'])
  return childrenOf(pattern).flatMap(namesIn)
}

it('finds lookups that lead nowhere', () => {
  const code = (lookup: string) =>
    `function Screen({ row, t: given }) { const { t } = useT('common'); return ${lookup} }`
  const faultOf = (lookup: string) => findFaults('screen.tsx', code(lookup))
  // `given` is a parameter, so any namespace may hold its key. `$.time[row.kind]` only requires
  // `common.time`.
  expect(faultOf('t(($) => $.time.just_now) + t(($) => $.time[row.kind]) + given(($) => $.time.just_now)')).toEqual([])
  expect(faultOf('<b>{t(($) => $.time.minutes_ago, { count: 2 })}</b>')).toEqual([])
  expect(faultOf('t(($) => $.time.gone)')).toEqual(['screen.tsx:1: common.time.gone is not in English'])
  expect(faultOf('t(($) => $.gone[row.kind])')).toEqual(['screen.tsx:1: common.gone.… is not in English'])
  expect(faultOf('t(($) => $.time)')).toEqual(['screen.tsx:1: common.time is no text'])
  expect(faultOf('t(($) => $.time.minutes_ago)')).toEqual(['screen.tsx:1: common.time.minutes_ago needs count'])
  expect(faultOf('{ label: ($) => $.time.gone }')).toEqual(['screen.tsx:1: $.time.gone is in no namespace'])
})

it('finds every text that the code asks for', () => {
  const files = homes.flatMap((home) =>
    readdirSync(join(root, home), { recursive: true, encoding: 'utf8' }).map((name) => join(home, name)),
  )
  const faults = files
    .filter((file) => /(?<!\.test|\.d)\.tsx?$/.test(file) && !file.includes('node_modules'))
    .flatMap((file) => {
      const code = readFileSync(join(root, file), 'utf8')
      // Only files with this text are parsed, so selectors have to be written with parentheses, as
      // `($) =>`.
      return code.includes('$) =>') ? findFaults(file, code) : []
    })
  expect(faults).toEqual([])
})
