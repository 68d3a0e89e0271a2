import type { ThemeFile } from '../../desktop/bridge.ts'
import { base64ToBytes } from '../../lib/base64.ts'
import { findBuiltInTheme, type BuiltInTheme } from './built-in-themes.ts'
import { isThemeId } from './theme-id.ts'
import type { ThemeRecord } from './theme-record.ts'
import { themeTokensCss } from './theme-tokens-css.ts'

export interface ThemeCopyTarget {
  id: string
  name: string
}

/** An unused id and name for a copy. */
export function themeCopyTarget({ id, name }: ThemeRecord, taken: readonly string[]): ThemeCopyTarget {
  const base = `${id.slice(0, 30)}-copy`
  let number = 1
  const suffix = (separator: string) => (number > 1 ? `${separator}${number}` : '')
  while (taken.includes(base + suffix('-'))) number += 1
  const copyId = base + suffix('-')
  return { id: isThemeId(copyId) ? copyId : 'my-theme', name: `${name} copy${suffix(' ')}`.slice(0, 40) }
}

/** The style sheet in the form in which an author would write it. */
export function themeCssSource(theme: ThemeRecord): string {
  const builtIn: BuiltInTheme | undefined = findBuiltInTheme(theme.id)
  if (!builtIn) return theme.css
  return [themeTokensCss(builtIn, { readable: true }), builtIn.ownCss].filter(Boolean).join('\n\n')
}

const dataUrlBytes = (url: string): Uint8Array => base64ToBytes(url.slice(url.indexOf(',') + 1))

// A name can contain the characters that end a comment, and the text after them would be parsed as rules.
const inComment = (name: string) => name.replaceAll('*/', '* /')

/** A copy of a theme as files of a theme package, ready to be edited. */
export function exportTheme(theme: ThemeRecord, { id, name }: ThemeCopyTarget, guideUrl: string): ThemeFile[] {
  const manifest = {
    apiVersion: 1,
    id,
    name,
    version: '0.1.0',
    description: `Started from ${theme.name}.`,
    ...(theme.options?.length && { options: theme.options }),
  }
  const header = [
    `/* ${inComment(name)}, started from ${inComment(theme.name)}.`,
    ' * Variables, anchors and the manifest are in beta and may change without notice:',
    ` * ${inComment(guideUrl)} */`,
  ].join('\n')
  const css = [header, themeCssSource(theme)].filter(Boolean).join('\n\n')
  const encode = (text: string) => new TextEncoder().encode(`${text}\n`)
  return [
    { path: 'manifest.json', data: encode(JSON.stringify(manifest, null, 2)) },
    { path: 'theme.css', data: encode(css) },
    ...Object.entries(theme.assets ?? {}).map(([path, url]) => ({ path, data: dataUrlBytes(url) })),
  ]
}
