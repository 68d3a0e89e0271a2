/*
 * Holds the colour and shape tokens of a light and a dark mode as plain data, with no logic. Each
 * mode spreads the same shape values first, so a key added after the spread would override the
 * shared one in that mode alone. A second, partial export carries a single light colour that
 * differs from the full set.
 */
import type { ThemeTokens } from './theme-tokens-css.ts'

/** Soft greens with round corners. */

const shared = {
  radius: '0.625rem',
  'label-radius': '1rem',
  'blockquote-border-width': '4px',
  'blockquote-style': 'normal',
}

/**
 * In light mode surface and surface-raised are equal, while dark mode tells them apart by
 * lightness (0.252 and 0.277). Only dark sets brand-foreground, so the key sets of the modes
 * differ.
 */
export const SALTMARSH_TOKENS: ThemeTokens = {
  light: {
    ...shared,
    'app-shell': 'oklch(0.888 0.024 152)',
    'page-canvas': 'oklch(0.978 0.011 122)',
    surface: 'oklch(0.995 0.005 120)',
    'surface-raised': 'oklch(0.995 0.005 120)',
    'surface-hover': 'oklch(0.947 0.016 130)',
    'surface-selected': 'oklch(0.925 0.036 155)',
    'surface-border': 'oklch(0.86 0.024 145)',
    foreground: 'oklch(0.265 0.032 165)',
    'muted-foreground': 'oklch(0.425 0.032 162)',
    'faint-foreground': 'oklch(0.495 0.028 160)',
    primary: 'oklch(0.42 0.085 165)',
    'primary-foreground': 'oklch(0.985 0.01 130)',
    secondary: 'oklch(0.928 0.02 135)',
    muted: 'oklch(0.928 0.02 135)',
    accent: 'oklch(0.928 0.02 135)',
    border: 'oklch(0.9 0.02 138)',
    input: 'oklch(0.6 0.03 155)',
    brand: 'oklch(0.475 0.09 200)',
    ring: 'oklch(0.55 0.1 195)',
    'sidebar-accent': 'oklch(0.83 0.034 152)',
  },
  dark: {
    ...shared,
    'app-shell': 'oklch(0.182 0.016 168)',
    'page-canvas': 'oklch(0.222 0.018 166)',
    surface: 'oklch(0.252 0.02 165)',
    'surface-raised': 'oklch(0.277 0.021 164)',
    'surface-hover': 'oklch(0.264 0.021 164)',
    'surface-selected': 'oklch(0.315 0.045 168)',
    'surface-border': 'oklch(0.33 0.022 163)',
    foreground: 'oklch(0.93 0.016 120)',
    'muted-foreground': 'oklch(0.77 0.022 142)',
    'faint-foreground': 'oklch(0.7 0.024 150)',
    primary: 'oklch(0.84 0.085 152)',
    'primary-foreground': 'oklch(0.225 0.03 166)',
    secondary: 'oklch(0.315 0.022 163)',
    muted: 'oklch(0.3 0.021 163)',
    accent: 'oklch(0.322 0.023 163)',
    border: 'oklch(0.3 0.021 163)',
    input: 'oklch(0.59 0.028 158)',
    brand: 'oklch(0.8 0.09 195)',
    'brand-foreground': 'oklch(0.22 0.03 200)',
    ring: 'oklch(0.75 0.1 192)',
    'sidebar-accent': 'oklch(0.305 0.028 164)',
  },
}

/**
 * Darkens the faint text from lightness 0.495 to 0.44. There is no dark entry, hence Partial: a
 * reader must cope with its absence.
 */
export const SALTMARSH_FRAME: Partial<ThemeTokens> = {
  light: { 'faint-foreground': 'oklch(0.44 0.03 162)' },
}
