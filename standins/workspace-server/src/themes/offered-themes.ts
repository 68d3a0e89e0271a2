/*
 * Holds the themes on offer and derives from each a listing entry and the zip archive of a
 * release. Both take the version as an argument, so a listing and its archive can carry different
 * numbers. The colours of a theme feed its stylesheet here as well as its drawn screenshot, so a
 * change to them shows in both.
 */
import type { StoreTheme, ThemeMode } from '@quorvel/core/api/endpoints/theme-store.ts'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { zip } from '../testing/zip.ts'

/** The colours for a theme's screenshot. */
type Colors = readonly [frame: string, page: string, line: string, ink: string, accent: string, card: string]

export interface OfferedTheme extends Omit<StoreTheme, 'modes' | 'screenshots' | 'screenshot_revisions'> {
  /** The version in the package, if it differs from the listed one. */
  releasedVersion?: string
  /**
   * At least one mode must be present, because modeCss falls back to the first one it finds. The
   * colours are read by position, so their order in each list matters.
   */
  colors: Partial<Record<ThemeMode, Colors>>
  /**
   * Goes into the manifest as it stands; nothing here checks its shape.
   */
  options?: object[]
  css?: string
  /**
   * A function, so that files are read when an archive is packed and not when this module loads.
   */
  files?: () => Record<string, string | Uint8Array>
}

/**
 * Resolves the font from this module's location, so the package must be installed where this
 * module can find it. Each call reads the file again.
 */
const font = () =>
  readFileSync(
    createRequire(import.meta.url).resolve('@fontsource-variable/geist-mono/files/geist-mono-latin-wght-normal.woff2'),
  )

/**
 * The curve starts and ends at height 18 with the same slope, so copies placed side by side join
 * without a break.
 */
const waves = `<svg xmlns="http://www.w3.org/2000/svg" width="48" height="24"><path d="M0 18q12-12 24 0t24 0" fill="none" stroke="#0e7490" stroke-opacity=".3"/></svg>`

/**
 * Leaves the swatch key out when there is none, instead of setting it to undefined.
 */
const choice = (value: string, label: string, swatch?: string) => ({ value, label, ...(swatch && { swatch }) })

/**
 * An id also names the top folder in the theme's archive. The ids of options reappear in the
 * theme's own css, as in --tide or data-theme-option-depth, so both must be renamed together.
 */
export const offeredThemes: readonly OfferedTheme[] = [
  {
    id: 'tideline',
    name: 'Tideline',
    author: 'Mara Lindqvist',
    version: '2.1.0',
    description: 'Cool water colors with a typewriter’s headings. Nearly everything can be adjusted.',
    downloads: 18_240,
    repo: 'maral/tideline',
    colors: {
      light: ['#d5e8ec', '#fafdfd', '#b4cfd5', '#12343b', '#0e7490', '#ffffff'],
      dark: ['#0a1d22', '#10282e', '#24464e', '#e2f1f3', '#5fc7dd', '#15323a'],
    },
    options: [
      { id: 'water', type: 'heading', label: { en: 'Water', 'zh-Hans': '水' } },
      { id: 'tide', type: 'color', label: 'Tide', default: { light: '#0e7490', dark: '#5fc7dd' } },
      { id: 'waves', type: 'toggle', label: 'Waves', description: 'A pattern behind the rail.', default: true },
      {
        id: 'depth',
        type: 'select',
        label: 'Depth',
        default: 'shallow',
        choices: [choice('shallow', 'Shallow', '#d5e8ec'), choice('deep', 'Deep', '#9fc9d2')],
      },
      { id: 'shapes', type: 'heading', label: 'Shapes and text' },
      { id: 'roundness', type: 'slider', label: 'Corners', default: 8, min: 0, max: 16, step: 2, unit: 'px' },
      {
        id: 'heading-weight',
        type: 'number',
        label: 'Weight of headings',
        default: 600,
        min: 300,
        max: 800,
        step: 100,
      },
      {
        id: 'quote-bar',
        type: 'variable-select',
        label: 'Bar beside quotes',
        default: '3px',
        choices: [choice('1px', 'Thin'), choice('3px', 'Regular'), choice('6px', 'Bold')],
      },
      { id: 'mark', type: 'text', label: 'Highlighter', description: 'Any CSS color.', default: '#fde68a' },
      { id: 'heading-face', type: 'font', label: 'Font of headings', default: 'Tideline, monospace' },
    ],
    css: `@font-face { font-family: Tideline; src: url(fonts/tideline.woff2); font-weight: 100 900; }
.theme-light, .theme-dark {
  --brand: var(--tide);
  --ring: var(--tide);
  --radius: var(--roundness);
  --highlight-background: var(--mark);
  --blockquote-border-width: var(--quote-bar);
  --h1-font: var(--heading-face); --h2-font: var(--heading-face); --h3-font: var(--heading-face);
  --h1-weight: var(--heading-weight); --h2-weight: var(--heading-weight); --h3-weight: var(--heading-weight);
}
:root.theme-light[data-theme-option-depth="deep"] { --app-shell: #9fc9d2; }
:root[data-theme-option-waves] [data-qv="app-rail"] { background-image: url("./images/waves.svg"); }`,
    // These paths must match the relative addresses in the css above, which sits in theme.css at
    // the root of the theme's folder.
    files: () => ({ 'fonts/tideline.woff2': font(), 'images/waves.svg': waves }),
  },
  {
    id: 'night-shift',
    name: 'Night Shift',
    author: 'Teo Okafor',
    version: '1.4',
    description: 'For those who work when the others sleep.',
    downloads: 7_310,
    repo: 'teo-okafor/night-shift',
    colors: { dark: ['#08080c', '#101018', '#26263a', '#e8e6f5', '#b69cff', '#171724'] },
  },
  {
    id: 'copper-kettle',
    name: 'Copper Kettle',
    author: 'Ines Duarte',
    version: '1.0.2',
    description: 'Warm metal on cream.',
    downloads: 1_260_000,
    repo: 'inesd/copper-kettle',
    colors: {
      light: ['#ecdfd2', '#fffaf5', '#d9c2ae', '#3a2417', '#a14a1c', '#ffffff'],
      dark: ['#1b120c', '#251912', '#453023', '#f3e7dc', '#f0a070', '#2e2018'],
    },
  },
  {
    id: 'paper-route',
    name: 'Paper Route',
    author: 'Jun Harada',
    version: '3.0.0',
    releasedVersion: '2.9.1',
    description: 'Newsprint. Its release has fallen behind the listing, so it can’t be installed.',
    downloads: 412,
    repo: 'jharada/paper-route',
    colors: { light: ['#e3e1da', '#f6f5f0', '#c9c6bb', '#22211d', '#8a1c1c', '#fdfcf8'] },
  },
]

/**
 * Lists light before dark, whatever the order of the keys in colors. For Night Shift it gives just
 * dark.
 */
const modesOf = ({ colors }: OfferedTheme) => (['light', 'dark'] as const).filter((mode) => colors[mode])

/**
 * Copies the listed fields one by one, so that options, css, files and colors stay out of the
 * listing. The screenshots are named by their modes.
 */
export const listTheme = (theme: OfferedTheme, version: string): StoreTheme => {
  const { id, name, author, description, downloads, repo } = theme
  const modes = modesOf(theme)
  return {
    id,
    name,
    author,
    version,
    description,
    downloads,
    repo,
    modes,
    screenshots: modes,
  }
}

/**
 * Night Shift has dark colours alone, so its .theme-light block also gets #08080c as --app-shell.
 */
function modeCss(theme: OfferedTheme, mode: ThemeMode): string {
  // A theme with only one mode uses its colours for both.
  const [frame, page, line, ink, accent, card] = theme.colors[mode] ?? theme.colors[modesOf(theme)[0]!]!
  // The other shades are mixed from the six colours, so a theme needs no more. For example,
  // --surface-selected takes 14% of the accent and 86% of the page colour.
  return `.theme-${mode} {
  --app-shell: ${frame};
  --page-canvas: ${page};
  --surface: ${card};
  --surface-raised: ${card};
  --surface-border: ${line};
  --border: ${line};
  --foreground: ${ink};
  --muted-foreground: color-mix(in oklab, ${ink} 80%, ${page});
  --faint-foreground: color-mix(in oklab, ${ink} 70%, ${page});
  --primary: ${ink};
  --primary-foreground: ${page};
  --surface-hover: color-mix(in oklab, ${ink} 5%, ${page});
  --surface-selected: color-mix(in oklab, ${accent} 14%, ${page});
  --secondary: color-mix(in oklab, ${ink} 8%, ${page});
  --muted: color-mix(in oklab, ${ink} 7%, ${page});
  --accent: color-mix(in oklab, ${ink} 8%, ${page});
  --sidebar-accent: color-mix(in oklab, ${ink} 11%, ${frame});
  --brand: ${accent};
  --brand-foreground: ${page};
  --ring: ${accent};
}`
}

/** Creates the zip archive of a release, in the structure that code hosts use. */
export function packTheme(theme: OfferedTheme, version: string): Buffer {
  // Themes without options or css of their own get an empty list and an empty string, so the
  // manifest and stylesheet keep the same structure.
  const { id, name, author, description, options = [], css = '', files } = theme
  const manifest = { apiVersion: 1, id, name, author, version, description, options }
  // The theme's own css comes after the generated blocks, so it wins over them at equal
  // specificity. The order of the entries also decides how zip stores them: the manifest and the
  // readme are deflated, while theme.css is stored as it is.
  return zip({
    [`${id}/manifest.json`]: JSON.stringify(manifest, null, 2),
    [`${id}/theme.css`]: `${modeCss(theme, 'light')}\n${modeCss(theme, 'dark')}\n${css}\n`,
    [`${id}/README.md`]: `# ${name}\n`,
    ...Object.fromEntries(Object.entries(files?.() ?? {}).map(([path, content]) => [`${id}/${path}`, content])),
  })
}
