/*
 * Holds the variables of one theme as plain data, which built-in-themes.ts passes to
 * `themeTokensCss` to become CSS rules. Names are written without the leading `--`. Values common
 * to both modes and the palette for blue backgrounds are kept once and spread into the tables that
 * need them, so a change to either reaches several rules.
 */
import type { ThemeTokens } from './theme-tokens-css.ts'

/**
 * A technical drawing: blue ink on pale paper in light mode, pale ink on blue paper in dark mode, always in a blue
 * frame.
 */

const shared = {
  radius: '0.125rem',
  'page-radius': '0.25rem',
  'avatar-agent-radius': '0',
  'page-shadow': 'none',
  'h1-font': 'var(--font-code)',
  'h2-font': 'var(--font-code)',
  'h3-font': 'var(--font-code)',
  'h1-letter-spacing': '-0.03em',
  'h2-letter-spacing': '-0.02em',
  'hr-thickness': '2px',
  'link-underline-offset': '3px',
}

/** Colours on a blue background: for the window frame in light mode, and everywhere in dark mode. */
const onBlue = {
  foreground: 'oklch(0.965 0.014 235)',
  'muted-foreground': 'oklch(0.865 0.035 238)',
  'faint-foreground': 'oklch(0.795 0.045 240)',
  secondary: 'oklch(0.385 0.085 256)',
  muted: 'oklch(0.375 0.085 256)',
  accent: 'oklch(0.395 0.088 255)',
  border: 'oklch(0.41 0.08 255)',
  input: 'oklch(0.655 0.07 248)',
  brand: 'oklch(0.84 0.1 218)',
  'brand-foreground': 'oklch(0.25 0.07 257)',
  ring: 'oklch(0.8 0.11 222)',
  destructive: 'oklch(0.78 0.13 25)',
  success: 'oklch(0.82 0.12 158)',
  warning: 'oklch(0.85 0.115 80)',
  'surface-border': 'oklch(0.46 0.085 254)',
  'sidebar-accent': 'oklch(0.42 0.095 254)',
}

/**
 * The spread groups and the keys written out below them don't overlap, so their order has no
 * effect now; a key repeated further down would win. Light mode sets no destructive, success,
 * warning or brand-foreground, so this theme's light rule leaves those variables untouched.
 */
export const BLUEPRINT_TOKENS: ThemeTokens = {
  light: {
    ...shared,
    'app-shell': 'oklch(0.33 0.095 257)',
    'page-canvas': 'oklch(0.985 0.007 240)',
    surface: 'oklch(1 0 0)',
    'surface-raised': 'oklch(1 0 0)',
    'surface-hover': 'oklch(0.958 0.013 242)',
    'surface-selected': 'oklch(0.928 0.034 240)',
    'surface-border': 'oklch(0.83 0.038 248)',
    foreground: 'oklch(0.285 0.085 257)',
    'muted-foreground': 'oklch(0.445 0.07 255)',
    'faint-foreground': 'oklch(0.515 0.055 254)',
    primary: 'oklch(0.36 0.105 257)',
    'primary-foreground': 'oklch(0.985 0.007 240)',
    secondary: 'oklch(0.937 0.02 242)',
    muted: 'oklch(0.937 0.02 242)',
    accent: 'oklch(0.937 0.02 242)',
    border: 'oklch(0.885 0.026 246)',
    input: 'oklch(0.61 0.06 252)',
    brand: 'oklch(0.48 0.15 250)',
    ring: 'oklch(0.55 0.15 248)',
    'sidebar-accent': 'oklch(0.905 0.034 242)',
  },
  dark: {
    ...shared,
    ...onBlue,
    'app-shell': 'oklch(0.235 0.068 258)',
    'page-canvas': 'oklch(0.285 0.08 257)',
    surface: 'oklch(0.315 0.083 257)',
    'surface-raised': 'oklch(0.335 0.085 256)',
    'surface-hover': 'oklch(0.33 0.085 256)',
    'surface-selected': 'oklch(0.385 0.1 250)',
    primary: 'oklch(0.87 0.085 220)',
    'primary-foreground': 'oklch(0.25 0.07 257)',
  },
}

/**
 * Only light mode needs a frame table, because dark mode already applies `onBlue` everywhere. The
 * frame's `background` equals the light `app-shell`, so change them together. `onBlue` has no
 * accent-foreground or secondary-foreground, so both are given here, with the same pale ink as its
 * `foreground`.
 */
export const BLUEPRINT_FRAME: Partial<ThemeTokens> = {
  light: {
    ...onBlue,
    background: 'oklch(0.33 0.095 257)',
    'page-canvas': 'oklch(0.44 0.1 255)',
    surface: 'oklch(0.38 0.097 256)',
    'surface-raised': 'oklch(0.44 0.1 255)',
    'surface-hover': 'oklch(0.38 0.097 256)',
    'surface-selected': 'oklch(0.44 0.105 252)',
    'surface-shadow': 'none',
    'accent-foreground': 'oklch(0.965 0.014 235)',
    'secondary-foreground': 'oklch(0.965 0.014 235)',
    'sidebar-accent-foreground': 'oklch(0.985 0.007 235)',
  },
}
