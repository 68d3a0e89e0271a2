/*
 * Keeps the list of theme variables in step with the style sheets and components. One helper reads
 * the declarations of the token sheet by mode, the other collects the fallbacks that sources give
 * when they read a variable, and the tests compare both with the list. Spacing is normalised on
 * both sides, so that line breaks in a style sheet don't count as differences.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { BUILT_IN_THEMES } from './built-in-themes.ts'
import { THEME_VARIABLES, themed } from './theme-variables.ts'

const packages = join(import.meta.dirname, '../../../..')
const onOneLine = (text: string) =>
  text
    .replace(/\s+/g, ' ')
    .replace(/\( | \)/g, (match) => match.trim())
    .trim()

/** The variables that the tokens declare for each mode, in any language. */
function readTokens() {
  // Comments go first, since braces or semicolons in them would upset the patterns below.
  const css = readFileSync(join(packages, 'ui/src/tokens.css'), 'utf8').replace(/\/\*[^]*?\*\//g, '')
  const declared = { light: new Map<string, string>(), dark: new Map<string, string>() }
  for (const [, selector = '', body = ''] of css.matchAll(/([^{}]+)\{([^{}]*)\}/g)) {
    // A value for one language would overwrite the general one, because the last declaration of a
    // name wins in the map.
    if (selector.includes(':lang')) continue
    // Any selector other than exactly .theme-dark counts as light.
    const mode = selector.trim() === '.theme-dark' ? 'dark' : 'light'
    for (const [, name = '', value = ''] of body.matchAll(/--([\w-]+):([^;]+);/g))
      declared[mode].set(name, onOneLine(value))
  }
  return declared
}

/** All variables that style sheets and class names read with a fallback. */
function readUses(): Set<string> {
  const sources = ['ui/src', 'views/src'].flatMap((folder) =>
    readdirSync(join(packages, folder), { recursive: true, encoding: 'utf8' })
      .filter((path) => /\.(?:css|tsx?)$/.test(path))
      .map((path) => readFileSync(join(packages, folder, path), 'utf8')),
  )
  const uses = new Set<string>()
  for (const source of sources)
    for (const { 1: name, index, 0: start } of source.matchAll(/\((--[\w-]+),/g)) {
      // Starts just after the comma, inside one open parenthesis. For (--a,calc(1px)) the depth
      // goes 1, 2, 1, 0, and end stops one past the last parenthesis, which the slice leaves out.
      let [end, open] = [index + start.length, 1]
      for (; open > 0 && end < source.length; end++) open += { '(': 1, ')': -1 }[source[end]!] ?? 0
      // Class names can't contain spaces and write underscores for them.
      const fallback = source.slice(index + start.length, end - 1).replaceAll('_', ' ')
      uses.add(`${name} ${onOneLine(fallback).replace(/,(?! )/g, ', ')}`)
    }
  return uses
}

it('lists the variables with the defaults of the style sheets', () => {
  const { light, dark } = readTokens()
  const listed = new Map(THEME_VARIABLES.map((variable) => [variable.name, variable]))
  expect(listed.size).toBe(THEME_VARIABLES.length)
  expect([...light].filter(([name, value]) => listed.get(name)?.default !== value)).toEqual([])
  expect(
    [...dark].filter(([name, value]) => (listed.get(name)?.darkDefault ?? listed.get(name)?.default) !== value),
  ).toEqual([])

  const uses = readUses()
  // A variable passes if the light tokens declare it, if it has no default, or if some source
  // repeats exactly that default as its fallback.
  const isRead = ({ name, default: value }: (typeof THEME_VARIABLES)[number]) =>
    light.has(name) || value === undefined || uses.has(`--${name} ${value}`)
  expect(THEME_VARIABLES.filter((variable) => !isRead(variable)).map(({ name }) => name)).toEqual([])
})

it('lists whatever a built-in theme sets', () => {
  const listed = new Set(THEME_VARIABLES.map(({ name }) => name))
  const set = BUILT_IN_THEMES.flatMap(({ tokens, frame }) =>
    [tokens.light, tokens.dark, frame?.light, frame?.dark].flatMap((variables) => Object.keys(variables ?? {})),
  )
  expect(set.filter((name) => !listed.has(name))).toEqual([])
})

it('hands a variable over with its defaults', () => {
  expect(themed('Text', 'color', 'foreground', 'Text.')).toEqual({
    name: '--foreground',
    kind: 'color',
    group: 'Text',
    description: 'Text.',
    source: 'var(--foreground, oklch(0.235 0.02 268))',
    darkSource: 'var(--foreground, oklch(0.925 0.005 85))',
  })
  expect(themed('Labels', 'color', 'label-chip-color', 'Text.')).not.toHaveProperty('source')
})
