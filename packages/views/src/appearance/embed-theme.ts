import { themed } from '@quorvel/core/appearance/themes/theme-variables.ts'

/** A theme variable that is available to documents in an `iframe`. */
export interface EmbedToken {
  name: `--${string}`
  kind: 'color' | 'length' | 'font' | 'keyword'
  /** A CSS expression for the variable's value. Defaults to the page's variable with the same name. */
  source?: string
  darkSource?: string
}

const tokens = (kind: EmbedToken['kind'], names: string): EmbedToken[] =>
  names.split(' ').map((name) => ({ name: `--${name}`, kind }))

/**
 * The variables that plugins and HTML blocks can use. Their authors rely on the names, so a renamed variable must also
 * keep its old name.
 */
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
  // Component variables aren't declared anywhere. Each entry therefore includes the application's default value.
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

/**
 * The CSS property with which the browser computes the value of a variable. An invalid colour becomes transparent, and
 * an invalid length 0.
 */
const PROBE_PROPERTY = { color: 'background-color', length: 'padding-left', font: 'font-family' } as const
const PROBE_STYLE = 'position:absolute;width:0;height:0;overflow:hidden;visibility:hidden;pointer-events:none'

const plainFunctions = new Set(['rgb', 'rgba', 'hsl', 'hsla', 'hwb', 'lab', 'lch', 'oklab', 'oklch', 'color'])

/**
 * Whether a value only consists of colours, lengths or font names. Such a value can neither end its declaration nor
 * load a URL.
 */
export const isPlainEmbedValue = (value: string): boolean =>
  /^[\p{L}\p{N}\s.,%#()'"+/_-]+$/u.test(value) &&
  [...value.matchAll(/([\w-]*)\(/g)].every(([, name = '']) => plainFunctions.has(name.toLowerCase()))

function colorSchemeOf(computed: string): 'light' | 'dark' {
  const schemes = computed.split(' ')
  if (!schemes.includes('dark')) return 'light'
  return schemes.includes('light') && !matchMedia('(prefers-color-scheme: dark)').matches ? 'light' : 'dark'
}

export interface EmbedTheme {
  /** The values by variable name. They include `--color-scheme`, unless there was no element to read from. */
  tokens: Record<string, string>
  colorScheme: 'light' | 'dark'
}

export interface EmbedThemeOptions {
  /** The name of a variable whose value is used for `--background`. */
  background?: string
}

/**
 * Returns the theme's variables at an element as computed values for a document in an `iframe`. Variables that the page
 * doesn't define are omitted, so that the document can use its own defaults.
 */
export function readEmbedTheme(host: Element | null | undefined, { background }: EmbedThemeOptions = {}): EmbedTheme {
  const style = host && getComputedStyle(host)
  if (!style) return { tokens: {}, colorScheme: 'light' }
  const colorScheme = colorSchemeOf(style.colorScheme)
  // Part of a page can have its own colour mode.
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

/**
 * Returns a text that changes whenever the theme's variables change. Other changes of the document's styles or
 * attributes, such as those during a drag, have no effect on it.
 */
export function readThemeSignature(): string {
  const style = getComputedStyle(document.body ?? document.documentElement)
  return [style.colorScheme, ...EMBED_TOKENS.map(({ name }) => style.getPropertyValue(name))].join('\n')
}
