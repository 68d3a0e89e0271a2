/*
 * Builds the table of variables that themes can set, and hands out single variables with their
 * defaults written in as CSS fallbacks. Short rows pass through one function that names their
 * fields and adds the section and any display text. The resulting groups are joined once, when the
 * module loads, into a flat list with the foundation first, then components, then written content.
 * Lookups by name run over that list, so a name must occur only once in all the groups together.
 * The defaults repeat values that style sheets and components hold as well, and both places have
 * to change together.
 */
import { ownValue } from '../../lib/own-value.ts'
import { PALETTE_SLOTS } from '../palette.ts'

/**
 * A variable that a theme can set. Theme authors depend on the names, which are written here without leading hyphens.
 */
export interface ThemeVariable {
  /**
   * Must be unique in the whole list, not just in its section, because lookups go by name alone.
   * Double hyphens inside a name belong to it: text-micro--line-height is a variable of its own
   * beside text-micro, and its full CSS name is --text-micro--line-height. Renaming one breaks the
   * themes that already set it.
   */
  name: string
  /**
   * The heading that the variable is listed under. It comes from the call that built the row, so
   * all rows of one call share it, and it plays no part in finding a variable.
   */
  section: string
  /**
   * Short text for theme authors, in which backticks mark literal CSS values, as in the row for
   * link-decoration. Some texts make sense only beside their neighbours: h2-weight says just
   * Weight, because the rows for the font and size of level 2 headings come right before it.
   */
  description: string
  /** Used if no theme sets the variable. */
  default?: string
  /** The default in dark mode, if it differs. */
  darkDefault?: string
  /** Shown in the documentation instead of the default. */
  defaultText?: string
}

/**
 * Wording for defaults that would be hard to read, or that don't exist as a fixed value. The key
 * is the variable's name as in the rows, without leading hyphens. An entry changes only the text
 * and leaves the default itself alone: font-mono keeps its full list of quoted families but is
 * described as Geist Mono. The palette slots and label-chip-color have no default at all, so this
 * text is all that a reader learns about them. Keys are plain strings to the type checker, so
 * renaming a variable means renaming its key here by hand.
 */
const DEFAULT_TEXT: Record<string, string> = {
  'font-ui': 'Inter, or the Appearance choice',
  'font-cjk': 'system CJK sans, or the Appearance choice',
  'font-content-latin': '`--font-ui`',
  'font-content-cjk': '`--font-cjk`',
  'font-mono': 'Geist Mono',
  'button-primary': '`--primary`',
  'button-primary-foreground': '`--primary-foreground`',
  'button-primary-border': '`--button-primary`',
  ...Object.fromEntries(PALETTE_SLOTS.map((slot) => [`palette-${slot}`, 'the colour as picked'])),
  'label-chip-color': 'dark or light, whichever reads on the picked colour',
  backdrop: '`none`',
}

/**
 * The position decides the meaning, so a value for dark mode always comes fourth, after the
 * general default. Two entries describe a variable without a default, three one with the same
 * default in both modes, and four one that differs, as surface does with oklch(1 0 0) in light
 * mode and oklch(0.238 0.012 268) in dark mode. The tuple is readonly so that rows written with as
 * const, like those of the palette, fit as well.
 */
type Row = readonly [name: string, description: string, defaultValue?: string, darkDefault?: string]

/**
 * Turns rows into variables in the order given and stamps each with the section name. Optional
 * fields are left out entirely when they have no value, since spreading false adds nothing to an
 * object. The row for duration-micro under Motion becomes an object with name, section,
 * description and a default of 100ms, and has neither darkDefault nor defaultText. A row for
 * palette slots ends up with a defaultText but no default. Only undefined counts as missing here,
 * so an empty string would be kept as a default.
 */
export const section = (name: string, rows: readonly Row[]): ThemeVariable[] =>
  rows.map(([variable, description, defaultValue, darkDefault]) => {
    // Looked up by variable name without regard to the section, so a text applies wherever the row
    // stands. Most names have no entry; foreground, for example, gets undefined here and therefore
    // no defaultText field.
    const defaultText = ownValue(DEFAULT_TEXT, variable)
    return {
      name: variable,
      section: name,
      description,
      ...(defaultValue !== undefined && { default: defaultValue }),
      ...(darkDefault !== undefined && { darkDefault }),
      ...(defaultText !== undefined && { defaultText }),
    }
  })

/**
 * Sizes by heading level, with level 1 at index 0. The unit em makes them follow the size of the
 * surrounding text: around text of 16 pixels the six levels come to 24, 20, 17, 16, 15 and 14
 * pixels. The length of this array also decides how many levels get rows, so a new entry here
 * would add a whole set of variables for another level.
 */
const HEADING_SIZES = ['1.5em', '1.25em', '1.0625em', '1em', '0.9375em', '0.875em']
/**
 * Line heights for the same levels, matched to the sizes by index, so both arrays must have the
 * same length and order. A level without an entry here would get undefined and lose its default
 * without a type error, because a row may omit it. The numbers have no unit and multiply the
 * heading's own size: a level 1 heading of 24 pixels gets lines of 24 × 1.3 = 31.2 pixels.
 */
const HEADING_LEADING = ['1.3', '1.35', '1.4', '1.45', '1.5', '1.5']

/**
 * Makes eight rows for each size, 48 in all, with every row of one level before the first row of
 * the next. The return type is spelled out so that the inner arrays are checked as tuples and not
 * widened to lists of strings. Level 6 is the only one with a colour of its own, the muted
 * foreground; the others use currentColor and so take on the colour of the text around them.
 */
const headingRows = HEADING_SIZES.flatMap((size, index): Row[] => {
  // Index 0 stands for level 1, so the last index, 5, gives h6. The result is the prefix of all
  // names in this round, such as h6-font and h6-line-height.
  const level = `h${index + 1}`
  return [
    [`${level}-font`, `Font of level ${index + 1} headings`, 'var(--font-content)'],
    [`${level}-size`, `Size of level ${index + 1} headings`, size],
    [`${level}-weight`, 'Weight', '600'],
    [`${level}-style`, '`italic` for italic headings', 'normal'],
    [`${level}-variant`, '`small-caps` and other font variants', 'normal'],
    [`${level}-letter-spacing`, 'Tracking', 'normal'],
    [`${level}-line-height`, 'Line height', HEADING_LEADING[index]],
    [`${level}-color`, 'Colour', index === 5 ? 'var(--muted-foreground)' : 'currentColor'],
  ]
})

/**
 * No row here has a separate dark default. Many adapt to the mode through the variables they refer
 * to: blockquote-color is var(--muted-foreground), which is oklch(0.445 0.017 268) in light mode
 * and oklch(0.755 0.009 268) in dark mode. The tests require each default that the token sheet
 * doesn't declare to appear as a fallback in some style sheet or component, so changing
 * list-indent here, for instance, means changing the place that reads it too. Heading rows come
 * first and keep their order by level.
 */
const EDITOR = section('Written content', [
  ...headingRows,
  ['paragraph-spacing', 'Space above and below paragraphs', '0.625rem'],
  ['list-indent', 'Indent of bulleted lists', '1.25rem'],
  ['list-indent-ordered', 'Indent of numbered lists', '1.5rem'],
  ['list-item-spacing', 'Space between list items', '0.25rem'],
  ['list-marker-color', 'Bullets and numbers', 'var(--muted-foreground)'],
  ['checkbox-size', 'Task list checkboxes', '0.95rem'],
  ['checkbox-color', 'Fill of a ticked checkbox', 'var(--brand)'],
  ['checklist-done-color', 'Text of a completed task', 'var(--muted-foreground)'],
  ['link-color', 'Links in content', 'var(--brand)'],
  ['link-decoration', '`underline` or `none`', 'underline'],
  ['link-decoration-color', 'Link underline', 'color-mix(in srgb, var(--brand) 40%, transparent)'],
  ['link-decoration-color-hover', 'Link underline on hover', 'var(--brand)'],
  ['link-underline-offset', 'Gap between text and underline', '2px'],
  ['mention-color', 'Mentions', 'var(--primary)'],
  ['mention-weight', 'Weight of mentions', '600'],
  ['bold-weight', 'Bold text', '600'],
  ['bold-color', 'Colour of bold text', 'currentColor'],
  ['italic-color', 'Colour of italic text', 'currentColor'],
  ['strikethrough-color', 'Colour of struck-through text', 'var(--muted-foreground)'],
  ['highlight-background', 'Highlighted text', 'color-mix(in srgb, #facc15 45%, transparent)'],
  ['highlight-radius', 'Corners of highlighted text', '0.2em'],
  ['blockquote-border-width', 'Quote bar width', '3px'],
  ['blockquote-border-color', 'Quote bar colour', 'color-mix(in srgb, var(--muted-foreground) 30%, transparent)'],
  ['blockquote-padding', 'Space between the bar and the text', '0.75rem'],
  ['blockquote-color', 'Quote text', 'var(--muted-foreground)'],
  ['blockquote-background', 'Quote fill', 'transparent'],
  ['blockquote-style', '`italic` or `normal`', 'italic'],
  ['hr-color', 'Horizontal rules', 'var(--border)'],
  ['hr-thickness', 'Horizontal rule thickness', '1px'],
  ['table-border-width', 'Table borders', '1px'],
  ['table-border-color', 'Table border colour', 'var(--border)'],
  ['table-radius', 'Table corners', 'var(--radius)'],
  ['table-header-background', 'Header row fill', 'color-mix(in srgb, var(--muted) 50%, transparent)'],
  ['table-header-color', 'Header text', 'var(--muted-foreground)'],
  ['table-header-weight', 'Header weight', '500'],
  ['table-row-hover-background', 'Row hover', 'color-mix(in srgb, var(--muted) 30%, transparent)'],
  ['table-cell-padding', 'Cell padding', '0.5rem 0.75rem'],
])

/**
 * Components read these with the default as fallback, so that a theme can also set them for one part of the window
 * frame.
 */
const COMPONENTS = [
  ...section('Window frame', [
    ['page-radius', 'Corners of the page', 'var(--radius-lg)'],
    ['rail-item', 'Items of the rail', 'var(--muted-foreground)'],
    ['rail-item-hover', 'Item under the pointer', 'color-mix(in oklab, var(--sidebar-accent) 70%, transparent)'],
    ['rail-item-active', 'Ground of the current item', 'var(--sidebar-accent)'],
    ['rail-item-active-foreground', 'Text of the current item', 'var(--sidebar-accent-foreground)'],
    ['rail-item-radius', 'Corners of rail items', 'var(--radius-lg)'],
    ['nav-item-height', 'Height of rows in side panels', '2rem'],
    ['nav-item-padding-y', 'Space above and below their text', '0.375rem'],
    ['nav-item-radius', 'Corners of rows in side panels', 'var(--button-radius)'],
  ]),
  ...section('Issues', [
    ['issue-row-height', 'Height of rows in issue lists', '2.25rem'],
    ['issue-row-padding-x', 'Space beside the rows', '1rem'],
    ['issue-group-header-height', 'Height of group headings', '2.5rem'],
    ['issue-group-header-radius', 'Corners of group headings', 'var(--radius)'],
    ['board-column-radius', 'Corners of board columns', 'var(--radius-xl)'],
    ['board-card-radius', 'Corners of board cards', 'var(--radius)'],
    ['board-card-padding-y', 'Space above and below the content of a card', 'var(--space-sm, 0.75rem)'],
    ['board-card-padding-x', 'Space beside the content of a card', '0.625rem'],
    ['board-card-shadow', 'Shadow of board cards', 'var(--surface-shadow)'],
    ['label-radius', 'Corners of labels', 'var(--radius-xs)'],
    ['label-chip-color', 'Text of all labels'],
  ]),
  ...section(
    'Picked colours',
    PALETTE_SLOTS.map((slot) => [`palette-${slot}`, `Every picked colour that is ${slot}`] as const),
  ),
  ...section('Menus and dialogs', [
    ['menu-radius', 'Corners of menus', 'var(--radius-lg)'],
    ['popover-radius', 'Corners of popovers', 'var(--radius-lg)'],
    ['menu-item-radius', 'Corners of menu items', 'var(--radius-sm)'],
    ['menu-item-hover-background', 'Ground of the menu item under the pointer', 'var(--accent)'],
    ['menu-item-hover-color', 'Text of the menu item under the pointer', 'var(--accent-foreground)'],
    ['tooltip-radius', 'Corners of tooltips', 'var(--radius-sm)'],
    ['dialog-radius', 'Corners of dialogs', 'var(--radius-xl)'],
  ]),
  ...section('Controls', [
    ['button-primary', 'Primary buttons', 'var(--primary)'],
    ['button-primary-foreground', 'Text of primary buttons', 'var(--primary-foreground)'],
    ['button-primary-border', 'Edge of primary buttons', 'transparent'],
    ['input-radius', 'Corners of fields', 'var(--button-radius)'],
    ['card-radius', 'Corners of cards', 'var(--radius-lg)'],
    ['avatar-radius', 'Corners of the pictures of people', '50%'],
    ['avatar-agent-radius', 'Corners of the pictures of agents and squads', '28%'],
    ['switch-checked-background', 'Switch that is on', 'var(--primary)'],
    ['switch-unchecked-background', 'Switch that is off', 'var(--input)'],
    ['switch-checked-thumb', 'Knob of a switch that is on', 'var(--primary-foreground)'],
    ['switch-unchecked-thumb', 'Knob of a switch that is off', 'var(--surface)'],
    ['switch-border-color', 'Edge of switches', 'transparent'],
    ['display-chip-pressed-background', 'Ground of a chosen display property', 'var(--accent)'],
    ['display-chip-pressed-color', 'Text of a chosen display property', 'var(--accent-foreground)'],
  ]),
  ...section('Code', [
    ['code-radius', 'Corners of code in text', 'var(--radius-xs)'],
    ['code-color', 'Code in text', 'var(--foreground)'],
    ['code-background', 'Ground of code in text', 'var(--muted)'],
    ['code-border-color', 'Edge of code in text', 'transparent'],
    ['code-block-radius', 'Corners of code blocks', 'var(--radius)'],
    ['code-block-background', 'Ground of code blocks', 'var(--surface-sunken)'],
    ['code-block-border', 'Edge of code blocks', '1px solid var(--border)'],
  ]),
]

/** Declared in the style sheets with the same defaults. */
const FOUNDATION = [
  ...section('Surfaces', [
    [
      'app-shell',
      'Frame of the window: rail, tab bar and bottom bar',
      'oklch(0.951 0.0045 85)',
      'oklch(0.168 0.01 268)',
    ],
    ['page-canvas', 'Sheet that pages are written on', 'oklch(0.995 0.0015 85)', 'oklch(0.207 0.011 268)'],
    ['background', 'Ground of a page', 'var(--page-canvas)'],
    ['surface', 'Cards and fields', 'oklch(1 0 0)', 'oklch(0.238 0.012 268)'],
    ['surface-raised', 'Menus, popovers and dialogs', 'oklch(1 0 0)', 'oklch(0.262 0.013 268)'],
    [
      'surface-sunken',
      'Group headings, board columns and code',
      'color-mix(in oklab, var(--foreground) 2.6%, var(--page-canvas))',
    ],
    [
      'surface-hover',
      'Row under the pointer or the keyboard cursor',
      'oklch(0.967 0.004 85)',
      'oklch(0.248 0.013 268)',
    ],
    ['surface-selected', 'Selected rows', 'oklch(0.957 0.017 264)', 'oklch(0.288 0.04 264)'],
    ['surface-border', 'Edge of cards and of the page', 'oklch(0.905 0.005 85)', 'oklch(0.302 0.013 268)'],
    ['popover', 'Ground of menus and popovers', 'var(--surface-raised)'],
    ['popover-foreground', 'Text in menus and popovers', 'var(--foreground)'],
    ['overlay', 'Veil behind a dialog', 'oklch(0.3 0.02 268 / 0.22)', 'oklch(0.1 0.01 268 / 0.55)'],
    ['backdrop', 'Picture behind the window frame', 'none'],
  ]),
  ...section('Text and controls', [
    ['foreground', 'Text', 'oklch(0.235 0.02 268)', 'oklch(0.925 0.005 85)'],
    ['muted-foreground', 'Secondary text', 'oklch(0.445 0.017 268)', 'oklch(0.755 0.009 268)'],
    ['faint-foreground', 'Placeholders and other quiet text', 'oklch(0.523 0.014 268)', 'oklch(0.683 0.011 268)'],
    ['primary', 'Solid controls, and text that stands out', 'oklch(0.255 0.022 268)', 'oklch(0.925 0.005 85)'],
    ['primary-foreground', 'Text on solid controls', 'oklch(0.985 0.003 85)', 'oklch(0.215 0.014 268)'],
    ['secondary', 'Ground of secondary buttons', 'oklch(0.945 0.005 85)', 'oklch(0.3 0.013 268)'],
    ['secondary-foreground', 'Text of secondary buttons', 'var(--foreground)'],
    ['muted', 'Ground of badges and of switches between views', 'oklch(0.945 0.005 85)', 'oklch(0.285 0.013 268)'],
    [
      'accent',
      'Ground of a menu item or quiet button under the pointer',
      'oklch(0.945 0.005 85)',
      'oklch(0.31 0.014 268)',
    ],
    ['accent-foreground', 'Text on that ground', 'var(--foreground)'],
    ['border', 'Lines between things that are only read', 'oklch(0.928 0.0045 85)', 'oklch(0.282 0.012 268)'],
    ['input', 'Edge of what can be written in or ticked', 'oklch(0.628 0.012 268)', 'oklch(0.57 0.016 268)'],
    ['ring', 'Outline of the control that has the keyboard focus', 'oklch(0.55 0.2 264)', 'oklch(0.7 0.14 264)'],
  ]),
  ...section('Signals', [
    ['brand', 'Accent: what is new, running or here', 'oklch(0.495 0.205 264)', 'oklch(0.755 0.12 264)'],
    ['brand-foreground', 'Text on the accent', 'oklch(0.99 0.003 264)', 'oklch(0.2 0.03 264)'],
    [
      'brand-wash',
      'Ground tinted with the accent',
      'color-mix(in oklab, var(--brand) var(--wash), var(--page-canvas))',
    ],
    ['info', 'Information', 'var(--brand)'],
    ['destructive', 'Errors, and actions that destroy', 'oklch(0.525 0.19 27)', 'oklch(0.735 0.15 25)'],
    ['destructive-foreground', 'Text on such a ground', 'oklch(0.99 0.003 27)', 'oklch(0.2 0.03 25)'],
    [
      'destructive-wash',
      'Ground tinted for errors',
      'color-mix(in oklab, var(--destructive) var(--wash), var(--page-canvas))',
    ],
    ['success', 'Success', 'oklch(0.505 0.105 158)', 'oklch(0.775 0.12 158)'],
    [
      'success-wash',
      'Ground tinted for success',
      'color-mix(in oklab, var(--success) var(--wash), var(--page-canvas))',
    ],
    ['warning', 'Warnings', 'oklch(0.53 0.108 68)', 'oklch(0.815 0.115 78)'],
    [
      'warning-wash',
      'Ground tinted for warnings',
      'color-mix(in oklab, var(--warning) var(--wash), var(--page-canvas))',
    ],
    ['wash', 'Share of the colour in tinted grounds', '7%', '15%'],
    ['find-match', 'Ground of text that a search has found', 'oklch(0.915 0.105 95)', 'oklch(0.44 0.082 88)'],
    ['find-match-active', 'Ground of the match that the reader is at', 'oklch(0.79 0.15 62)', 'oklch(0.52 0.13 55)'],
    ['find-match-foreground', 'Text that a search has found', 'var(--foreground)'],
  ]),
  ...section('Statuses and priorities', [
    ['status-backlog', 'Glyph of the status Backlog', 'oklch(0.62 0.01 268)', 'oklch(0.61 0.01 268)'],
    ['status-todo', 'Glyph of the status Todo', 'oklch(0.5 0.016 268)', 'oklch(0.74 0.01 268)'],
    ['status-in-progress', 'Glyph of the status In Progress', 'oklch(0.624 0.137 63)', 'oklch(0.79 0.135 74)'],
    ['status-in-review', 'Glyph of the status In Review', 'oklch(0.595 0.115 165)', 'oklch(0.755 0.11 165)'],
    ['status-done', 'Glyph of the status Done', 'oklch(0.55 0.055 268)', 'oklch(0.655 0.055 268)'],
    ['status-blocked', 'Glyph of the status Blocked', 'oklch(0.575 0.195 25)', 'oklch(0.695 0.17 25)'],
    ['status-cancelled', 'Glyph of the status Cancelled', 'oklch(0.62 0.01 268)', 'oklch(0.61 0.01 268)'],
    ['priority-urgent', 'Glyph of the priority Urgent', 'oklch(0.615 0.185 40)', 'oklch(0.735 0.155 45)'],
    ['priority-high', 'Glyph of the priority High', 'oklch(0.4 0.018 268)', 'oklch(0.83 0.008 268)'],
    ['priority-medium', 'Glyph of the priority Medium', 'oklch(0.4 0.018 268)', 'oklch(0.83 0.008 268)'],
    ['priority-low', 'Glyph of the priority Low', 'oklch(0.4 0.018 268)', 'oklch(0.83 0.008 268)'],
    ['priority-none', 'Glyph of an issue without priority', 'oklch(0.62 0.01 268)', 'oklch(0.61 0.01 268)'],
  ]),
  ...section('Charts', [
    ['chart-1', 'First series', 'oklch(0.42 0.045 275)', 'oklch(0.79 0.04 275)'],
    ['chart-2', 'Second series', 'oklch(0.61 0.085 195)', 'oklch(0.68 0.08 195)'],
    ['chart-3', 'Third series', 'oklch(0.62 0.1 85)', 'oklch(0.81 0.1 85)'],
    ['chart-4', 'Fourth series', 'oklch(0.52 0.1 340)', 'oklch(0.71 0.1 340)'],
    ['chart-5', 'Fifth series', 'oklch(0.62 0.09 140)', 'oklch(0.79 0.085 140)'],
    ['chart-6', 'Sixth series', 'oklch(0.5 0.075 50)', 'oklch(0.65 0.07 50)'],
    ['chart-others', 'All other series together', 'oklch(0.64 0.008 268)', 'oklch(0.56 0.01 268)'],
  ]),
  ...section('Sidebar', [
    ['sidebar', 'Ground of side panels', 'var(--page-canvas)'],
    ['sidebar-foreground', 'Text of side panels', 'var(--foreground)'],
    [
      'sidebar-accent',
      'Current item of the rail and of side panels',
      'oklch(0.912 0.006 85)',
      'oklch(0.292 0.013 268)',
    ],
    ['sidebar-accent-foreground', 'Text of the current item', 'var(--foreground)'],
    ['sidebar-border', 'Lines of side panels', 'var(--border)'],
    ['nav-panel-duration', 'Time in which a side panel opens and closes', '200ms'],
    ['nav-panel-easing', 'Easing of that movement', 'var(--ease-out)'],
  ]),
  ...section('Shadows', [
    ['page-shadow', 'Page on the window frame', '0 1px 2px oklch(0.3 0.03 268 / 0.04)', 'none'],
    ['surface-shadow', 'Cards', '0 1px 1.5px oklch(0.3 0.03 268 / 0.06)', '0 1px 1.5px oklch(0 0 0 / 0.3)'],
    [
      'menu-shadow',
      'Menus and popovers',
      '0 1px 2px oklch(0.3 0.03 268 / 0.06), 0 8px 24px -4px oklch(0.3 0.03 268 / 0.14)',
      '0 1px 2px oklch(0 0 0 / 0.35), 0 10px 28px -4px oklch(0 0 0 / 0.5)',
    ],
    [
      'floating-shadow',
      'Dialogs',
      '0 2px 4px oklch(0.3 0.03 268 / 0.05), 0 24px 56px -12px oklch(0.3 0.03 268 / 0.26)',
      '0 2px 4px oklch(0 0 0 / 0.35), 0 28px 64px -12px oklch(0 0 0 / 0.72)',
    ],
  ]),
  ...section('Brand mark', [
    ['quorvel-ink', 'Dark part of the logo', 'oklch(0.235 0.02 268)'],
    ['quorvel-paper', 'Light part of the logo', 'oklch(0.985 0.003 85)'],
  ]),
  ...section('Fonts', [
    ['font-ui', 'Latin face of the interface', "'Inter Variable', 'Inter'"],
    ['font-cjk', 'Chinese, Japanese and Korean face of the interface', 'var(--font-cjk-sans)'],
    [
      'font-cjk-sans',
      'Sans-serif face for Chinese, Japanese and Korean, which depends on the interface language',
      "'PingFang SC', 'Hiragino Sans', 'Apple SD Gothic Neo', 'Microsoft YaHei UI', 'Yu Gothic UI', 'Malgun Gothic', 'Noto Sans CJK SC'",
    ],
    [
      'font-cjk-serif',
      'Serif face for Chinese, Japanese and Korean, which depends on the interface language',
      "'Songti SC', 'Hiragino Mincho ProN', 'AppleMyungjo', 'SimSun', 'Yu Mincho', 'Batang', 'Noto Serif CJK SC'",
    ],
    ['font-sans', 'Whole stack of the interface', 'var(--font-ui), var(--font-cjk), system-ui, sans-serif'],
    ['font-content-latin', 'Latin face of written content', 'var(--font-ui)'],
    ['font-content-cjk', 'Chinese, Japanese and Korean face of written content', 'var(--font-cjk)'],
    [
      'font-content',
      'Whole stack of written content',
      'var(--font-content-latin), var(--font-content-cjk), system-ui, sans-serif',
    ],
    ['font-mono', 'Face of code', "'Geist Mono Variable', 'Geist Mono'"],
    ['font-code', 'Whole stack of code', 'var(--font-mono), var(--font-cjk), ui-monospace, monospace'],
    ['font-scale', 'Text size of the interface, where 1 is 14 pixels', '1'],
    ['content-scale', 'Text size of written content, where 1 is 14 pixels', 'var(--font-scale)'],
    ['content-leading', 'Line height of written content', 'calc(22 / 14)'],
    ['content-leading-cjk', 'Line height of Chinese, Japanese and Korean content', 'calc(24 / 14)'],
  ]),
  ...section('Text sizes', [
    ['text-micro', 'Smallest text: size', 'calc(0.6875rem * var(--font-scale))'],
    ['text-micro--line-height', 'Smallest text: line height', 'calc(14 / 11)'],
    ['text-micro--font-weight', 'Smallest text: weight', '500'],
    ['text-micro--letter-spacing', 'Smallest text: letter spacing', '0.004em'],
    ['text-caption', 'Captions: size', 'calc(0.75rem * var(--font-scale))'],
    ['text-caption--line-height', 'Captions: line height', 'calc(16 / 12)'],
    ['text-caption--letter-spacing', 'Captions: letter spacing', '0'],
    ['text-label', 'Labels and buttons: size', 'calc(0.8125rem * var(--font-scale))'],
    ['text-label--line-height', 'Labels and buttons: line height', 'calc(18 / 13)'],
    ['text-label--font-weight', 'Labels and buttons: weight', '500'],
    ['text-label--letter-spacing', 'Labels and buttons: letter spacing', '-0.003em'],
    ['text-body', 'Text: size', 'calc(0.875rem * var(--font-scale))'],
    ['text-body--line-height', 'Text: line height', 'calc(20 / 14)'],
    ['text-body--letter-spacing', 'Text: letter spacing', '-0.006em'],
    ['text-body-lg', 'Larger text: size', 'calc(0.9375rem * var(--font-scale))'],
    ['text-body-lg--line-height', 'Larger text: line height', 'calc(24 / 15)'],
    ['text-body-lg--letter-spacing', 'Larger text: letter spacing', '-0.008em'],
    ['text-title-sm', 'Small titles: size', 'calc(0.9375rem * var(--font-scale))'],
    ['text-title-sm--line-height', 'Small titles: line height', 'calc(20 / 15)'],
    ['text-title-sm--font-weight', 'Small titles: weight', '600'],
    ['text-title-sm--letter-spacing', 'Small titles: letter spacing', '-0.011em'],
    ['text-title', 'Titles: size', 'calc(1.125rem * var(--font-scale))'],
    ['text-title--line-height', 'Titles: line height', 'calc(24 / 18)'],
    ['text-title--font-weight', 'Titles: weight', '600'],
    ['text-title--letter-spacing', 'Titles: letter spacing', '-0.015em'],
    ['text-title-lg', 'Page titles: size', 'calc(1.5rem * var(--font-scale))'],
    ['text-title-lg--line-height', 'Page titles: line height', 'calc(32 / 24)'],
    ['text-title-lg--font-weight', 'Page titles: weight', '600'],
    ['text-title-lg--letter-spacing', 'Page titles: letter spacing', '-0.019em'],
    ['text-display-sm', 'Small display text: size', 'calc(1.75rem * var(--font-scale))'],
    ['text-display-sm--line-height', 'Small display text: line height', 'calc(36 / 28)'],
    ['text-display-sm--font-weight', 'Small display text: weight', '600'],
    ['text-display-sm--letter-spacing', 'Small display text: letter spacing', '-0.021em'],
    ['text-display', 'Display text: size', 'calc(2.25rem * var(--font-scale))'],
    ['text-display--line-height', 'Display text: line height', 'calc(44 / 36)'],
    ['text-display--font-weight', 'Display text: weight', '600'],
    ['text-display--letter-spacing', 'Display text: letter spacing', '-0.024em'],
  ]),
  ...section('Space and corners', [
    ['space-3xs', '2 pixels', '0.125rem'],
    ['space-2xs', '4 pixels', '0.25rem'],
    ['space-xs', '8 pixels', '0.5rem'],
    ['space-sm', '12 pixels', '0.75rem'],
    ['space-md', '16 pixels', '1rem'],
    ['space-lg', '24 pixels', '1.5rem'],
    ['space-xl', '32 pixels', '2rem'],
    ['space-2xl', '48 pixels', '3rem'],
    ['radius', 'Corners of fields; the other steps follow it', '0.5rem'],
    ['radius-xs', 'Smallest corners', 'max(0px, calc(var(--radius) - 0.25rem))'],
    ['radius-sm', 'Corners of small things', 'max(0px, calc(var(--radius) - 0.125rem))'],
    ['radius-lg', 'Corners of cards and menus', 'calc(var(--radius) + 0.125rem)'],
    ['radius-xl', 'Corners of dialogs', 'calc(var(--radius) + 0.375rem)'],
    ['icon-stroke', 'Line width of icons', '1.35px'],
  ]),
  ...section('Buttons', [
    ['button-height-xs', 'Height of the smallest buttons', '1.5rem'],
    ['button-height-sm', 'Height of small buttons', '1.75rem'],
    ['button-height', 'Height of buttons and fields', '2rem'],
    ['button-height-lg', 'Height of large buttons', '2.25rem'],
    ['button-padding-x', "Space beside a button's label", '0.75rem'],
    ['button-radius', 'Corners of buttons', 'calc(var(--radius) - 0.0625rem)'],
    ['button-sm-radius', 'Corners of small buttons', 'var(--radius-sm)'],
  ]),
  ...section('Motion', [
    ['duration-micro', 'Time in which things leave', '100ms'],
    ['duration-fast', 'Time in which things arrive or change', '150ms'],
    ['ease-out', 'Easing of what arrives', 'cubic-bezier(0.23, 1, 0.32, 1)'],
    ['ease-in', 'Easing of what leaves', 'cubic-bezier(0.55, 0, 0.85, 0.36)'],
    ['dialog-enter-duration', 'Time in which a dialog opens', '150ms'],
    ['dialog-exit-duration', 'Time in which a dialog closes', '100ms'],
    ['dialog-enter-easing', 'Easing of a dialog that opens', 'var(--ease-out)'],
    ['dialog-exit-easing', 'Easing of a dialog that closes', 'var(--ease-in)'],
  ]),
]

/** All variables that a theme can set, as listed in the guide for theme authors. */
export const THEME_VARIABLES: readonly ThemeVariable[] = [...FOUNDATION, ...COMPONENTS, ...EDITOR]

/** A variable with its default, for pages without the application's style sheets. */
export interface ComponentVariable<Kind extends string = string> {
  /**
   * The full CSS name with its leading hyphens, unlike the name in the list above: foreground
   * there is --foreground here. The template type rejects a literal without the hyphens, which
   * catches a mix-up of the two forms.
   */
  name: `--${string}`
  /**
   * Chosen by the caller and not derived from the list. The type parameter keeps the exact
   * literal, so passing color gives a variable whose kind is typed as color and not as any string.
   */
  kind: Kind
  /**
   * A heading of the caller's own, which needn't match the section in the list. The tests put
   * foreground under Text, while the list has it under Text and controls.
   */
  group: string
  /**
   * Also supplied by the caller; the description in the list isn't used as a substitute.
   */
  description: string
  /** Absent for a variable without a default. */
  source?: string
  /**
   * Present only if the variable has both a general default and a different one for dark mode. If
   * it is absent while source is present, source holds for both modes, as with background, whose
   * single default var(--page-canvas) changes with the mode by itself.
   */
  darkSource?: string
}

/**
 * Looks a variable up by its name without hyphens and combines its defaults with the labels that
 * the caller gives. For foreground, source becomes var(--foreground, oklch(0.235 0.02 268)) and
 * darkSource the same with oklch(0.925 0.005 85). A value that a theme sets therefore still wins,
 * and the default applies where nothing defines the variable. A name that isn't in the list raises
 * no error and gives a result without sources, just like a listed variable that has no default, so
 * a misspelt name shows only by their absence.
 */
export function themed<Kind extends string>(
  group: string,
  kind: Kind,
  name: string,
  description: string,
): ComponentVariable<Kind> {
  // The empty object keeps the destructuring from throwing when no variable has this name; both
  // values are then undefined and the two source fields are left out below.
  const { default: source, darkDefault } = THEME_VARIABLES.find((variable) => variable.name === name) ?? {}
  // Everything after the first comma of var() is the fallback, so a default that contains commas
  // needs no quoting: font-sans, with its list of families, goes in as it is. Only the variable
  // asked for gets a fallback. References inside its default stay as written, so background
  // becomes var(--background, var(--page-canvas)), and the inner variable has to be defined by the
  // page or the theme.
  const withFallback = (value: string) => `var(--${name}, ${value})`
  return {
    name: `--${name}`,
    kind,
    group,
    description,
    ...(source && { source: withFallback(source) }),
    ...(source && darkDefault && { darkSource: withFallback(darkDefault) }),
  }
}
