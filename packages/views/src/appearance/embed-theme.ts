import { themed } from '@quorvel/core/appearance/themes/theme-variables.ts'

/** A token that documents in frames of their own can use by its name. */
export interface EmbedToken {
  name: `--${string}`
  kind: 'color' | 'length' | 'font' | 'keyword'
  /** What it stands for, where that is not the page's own variable of this name. */
  source?: string
  darkSource?: string
}

const tokens = (kind: EmbedToken['kind'], names: string): EmbedToken[] =>
  names.split(' ').map((name) => ({ name: `--${name}`, kind }))

/** A contract with the authors of plugins and of HTML blocks: a renamed token must keep working under its old name. */
export const EMBED_TOKENS: readonly EmbedToken[] = [
  { name: '--color-scheme', kind: 'keyword' },
  ...tokens('color', 'background foreground muted-foreground faint-foreground border input ring'),
  ...tokens('color', 'surface surface-sunken surface-hover surface-border popover popover-foreground'),
  ...tokens('color', 'primary primary-foreground secondary secondary-foreground muted accent accent-foreground'),
  ...tokens('color', 'brand brand-foreground brand-wash info'),
  ...tokens('color', 'destructive destructive-foreground destructive-wash success success-wash warning warning-wash'),
  ...tokens('length', 'radius radius-xs radius-sm radius-lg radius-xl'),
  ...tokens('length', 'text-caption text-label text-body text-body-lg text-title-sm text-title text-title-lg'),
  { name: '--font-sans', kind: 'font' },
  { name: '--font-mono', kind: 'font', source: 'var(--font-code)' },
  // Declared nowhere: each comes with the default that the application draws.
  themed('Buttons', 'color', 'button-primary', 'Ground of primary buttons'),
  themed('Buttons', 'color', 'button-primary-foreground', 'Text of primary buttons'),
  themed('Controls', 'length', 'input-radius', 'Corners of fields'),
  themed('Controls', 'length', 'card-radius', 'Corners of cards'),
  themed('Controls', 'color', 'checkbox-color', 'Fill of a ticked checkbox'),
  themed('Controls', 'color', 'switch-checked-background', 'Switch that is on'),
  themed('Controls', 'color', 'switch-unchecked-background', 'Switch that is off'),
  themed('Menus', 'length', 'menu-radius', 'Corners of menus'),
  themed('Menus', 'color', 'menu-item-hover-background', 'Ground of the item under the pointer'),
  themed('Menus', 'color', 'menu-item-hover-color', 'Text of the item under the pointer'),
  themed('Content', 'color', 'link-color', 'Links'),
  themed('Content', 'color', 'mention-color', 'Mentions'),
  themed('Content', 'color', 'highlight-background', 'Highlighted text'),
  themed('Content', 'color', 'blockquote-color', 'Quotes'),
  themed('Content', 'color', 'blockquote-border-color', 'Bar beside quotes'),
  themed('Content', 'color', 'hr-color', 'Horizontal rules'),
  themed('Content', 'color', 'table-border-color', 'Lines of tables'),
  themed('Content', 'color', 'table-header-background', 'Header row of tables'),
  themed('Code', 'color', 'code-color', 'Code in text'),
  themed('Code', 'color', 'code-background', 'Ground of code in text'),
  themed('Code', 'color', 'code-block-background', 'Ground of code blocks'),
  themed('Code', 'length', 'code-block-radius', 'Corners of code blocks'),
]

/** On which the browser resolves an expression of each kind. A colour or length that is none becomes transparent or 0. */
const PROBE_PROPERTY = { color: 'background-color', length: 'padding-left', font: 'font-family' } as const
const PROBE_STYLE = 'position:absolute;width:0;height:0;overflow:hidden;visibility:hidden;pointer-events:none'

const plainFunctions = new Set(['rgb', 'rgba', 'hsl', 'hsla', 'hwb', 'lab', 'lch', 'oklab', 'oklch', 'color'])

/** Whether a value is only a colour, a length or a list of fonts, and can neither end its declaration nor fetch anything. */
export const isPlainEmbedValue = (value: string): boolean =>
  /^[\p{L}\p{N}\s.,%#()'"+/_-]+$/u.test(value) &&
  [...value.matchAll(/([\w-]*)\(/g)].every(([, name = '']) => plainFunctions.has(name.toLowerCase()))

function colorSchemeOf(computed: string): 'light' | 'dark' {
  const schemes = computed.split(' ')
  if (!schemes.includes('dark')) return 'light'
  return schemes.includes('light') && !matchMedia('(prefers-color-scheme: dark)').matches ? 'light' : 'dark'
}

export interface EmbedTheme {
  /** By custom property. Always with `--color-scheme`, unless there was nothing to read. */
  tokens: Record<string, string>
  colorScheme: 'light' | 'dark'
}

export interface EmbedThemeOptions {
  /** The custom property that stands in for `--background`. */
  background?: string
}

/**
 * The theme where an element stands, as plain values that a document in a frame can take over. What the page doesn't define is left out, so
 * that the document's own default holds.
 */
export function readEmbedTheme(host: Element | null | undefined, { background }: EmbedThemeOptions = {}): EmbedTheme {
  const style = host && getComputedStyle(host)
  if (!style) return { tokens: {}, colorScheme: 'light' }
  const colorScheme = colorSchemeOf(style.colorScheme)
  // A part of the page can have a mode of its own.
  const isDark = host.closest('.theme-light, .theme-dark')?.classList.contains('theme-dark') ?? false

  const probe = document.createElement('div')
  probe.ariaHidden = 'true'
  probe.style.cssText = PROBE_STYLE
  const resolved: { name: string; property: string; element: HTMLElement }[] = []
  for (const { name, kind, source, darkSource } of EMBED_TOKENS) {
    if (kind === 'keyword') continue
    const standIn = name === '--background' ? background : undefined
    const given = standIn ? undefined : (isDark && darkSource) || source
    const variable = standIn ?? name
    if (!given && style.getPropertyValue(variable).trim() === '') continue
    const element = document.createElement('i')
    element.style.setProperty(PROBE_PROPERTY[kind], given ?? `var(${variable})`)
    probe.append(element)
    resolved.push({ name, property: PROBE_PROPERTY[kind], element })
  }

  const values: Record<string, string> = {}
  host.append(probe)
  try {
    for (const { name, property, element } of resolved) {
      const value = getComputedStyle(element).getPropertyValue(property).trim()
      if (isPlainEmbedValue(value)) values[name] = value
    }
  } finally {
    probe.remove()
  }
  return { tokens: { ...values, '--color-scheme': colorScheme }, colorScheme }
}

/** Equal as long as the page looks the same: a dialog that locks scrolling, or a drag that marks the body, changes nothing of it. */
export function readThemeSignature(): string {
  const style = getComputedStyle(document.body ?? document.documentElement)
  return [style.colorScheme, ...EMBED_TOKENS.map(({ name }) => style.getPropertyValue(name))].join('\n')
}
