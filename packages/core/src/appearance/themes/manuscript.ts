/*
 * Holds the variables of one theme as plain data, which built-in-themes.ts turns into CSS rules.
 * Both modes spread the same typography and shape values and then add their own colours. There is
 * no frame table, so the window frame gets no rule of its own.
 */
import type { ThemeTokens } from './theme-tokens-css.ts'

/** For reading and writing: a warm paper colour, brown text and a serif font for written content. */

const BOOK_FACE = 'Charter, Georgia, Cambria, serif'

/**
 * Shadows are off in both modes, which leaves surface colours and borders to set the layers apart.
 */
const shared = {
  radius: '0.375rem',
  'font-content-latin': BOOK_FACE,
  'page-shadow': 'none',
  'surface-shadow': 'none',
  'h1-weight': '500',
  'h2-weight': '500',
  'h3-weight': '600',
  'h1-letter-spacing': '-0.015em',
  'blockquote-border-width': '2px',
  'link-decoration-color': 'currentColor',
  'link-underline-offset': '3px',
}

/**
 * The first number of each colour is its lightness, and the layers get lighter from shell to
 * canvas to surface in both modes: 0.935, 0.984, 0.994 in light and 0.18, 0.22, 0.248 in dark.
 * Raised surfaces go one step further in dark mode (0.272) but equal the plain surface in light
 * mode. Keep that order when changing a value.
 */
export const MANUSCRIPT_TOKENS: ThemeTokens = {
  light: {
    ...shared,
    'app-shell': 'oklch(0.935 0.015 82)',
    'page-canvas': 'oklch(0.984 0.009 86)',
    surface: 'oklch(0.994 0.006 86)',
    'surface-raised': 'oklch(0.994 0.006 86)',
    'surface-hover': 'oklch(0.953 0.014 84)',
    'surface-selected': 'oklch(0.93 0.028 70)',
    'surface-border': 'oklch(0.885 0.018 80)',
    foreground: 'oklch(0.26 0.024 48)',
    'muted-foreground': 'oklch(0.44 0.025 52)',
    'faint-foreground': 'oklch(0.515 0.022 56)',
    primary: 'oklch(0.31 0.035 45)',
    'primary-foreground': 'oklch(0.984 0.009 86)',
    secondary: 'oklch(0.932 0.016 82)',
    muted: 'oklch(0.932 0.016 82)',
    accent: 'oklch(0.932 0.016 82)',
    border: 'oklch(0.912 0.015 82)',
    input: 'oklch(0.62 0.022 60)',
    brand: 'oklch(0.48 0.125 345)',
    ring: 'oklch(0.55 0.13 345)',
    'sidebar-accent': 'oklch(0.893 0.02 80)',
  },
  dark: {
    ...shared,
    'app-shell': 'oklch(0.18 0.009 55)',
    'page-canvas': 'oklch(0.22 0.01 56)',
    surface: 'oklch(0.248 0.011 57)',
    'surface-raised': 'oklch(0.272 0.012 58)',
    'surface-hover': 'oklch(0.262 0.012 58)',
    'surface-selected': 'oklch(0.315 0.028 40)',
    'surface-border': 'oklch(0.325 0.013 60)',
    foreground: 'oklch(0.915 0.018 82)',
    'muted-foreground': 'oklch(0.765 0.02 76)',
    'faint-foreground': 'oklch(0.695 0.02 72)',
    primary: 'oklch(0.9 0.03 80)',
    'primary-foreground': 'oklch(0.235 0.015 52)',
    secondary: 'oklch(0.31 0.013 60)',
    muted: 'oklch(0.297 0.013 60)',
    accent: 'oklch(0.32 0.014 60)',
    border: 'oklch(0.295 0.012 60)',
    input: 'oklch(0.585 0.016 68)',
    brand: 'oklch(0.785 0.1 350)',
    'brand-foreground': 'oklch(0.22 0.03 350)',
    ring: 'oklch(0.73 0.12 350)',
    'sidebar-accent': 'oklch(0.302 0.014 60)',
  },
}
