/*
 * Assembles the part of the Pop style sheet that depends on theme options or on particular
 * elements. Small helpers build selectors from `data-theme-option-*` attributes on the root
 * element, and the template at the end combines them with colours from pop.ts. The string is
 * computed once, when the module loads; switching an option changes only which rules match.
 */
import { INK, POP_FRAME, POP_SIGNALS, POP_SIGNAL } from './pop.ts'
import { FRAME_ANCHORS } from './theme-tokens-css.ts'

/**
 * `option('frame', 'ink')` gives `[data-theme-option-frame="ink"]`; without a value, the selector
 * matches any value of the attribute.
 */
const option = (id: string, value?: string) => `[data-theme-option-${id}${value === undefined ? '' : `="${value}"`}]`
/**
 * Needs the attribute to be present with a value other than yellow. Yellow gets no override in the
 * rules below either.
 */
const signalled = `:root${option('signal')}:not(${option('signal', 'yellow')})`
/**
 * Limited to light mode, because the dark frame comes from the theme's `frame` table.
 */
const light = (frame: string) => `:root.theme-light${option('frame', frame)}`
const raised = `:root${option('offset-shadow', 'on')}`
const blocks = `:root${option('status-blocks', 'on')} [data-qv="issue-group-header"]`

const inkLine = 'box-shadow: inset 0 0 0 1px var(--surface-border);'
/**
 * For example, `{ ring: 'red' }` becomes `--ring: red;`.
 */
const declare = (variables: Record<string, string>) =>
  Object.entries(variables)
    .map(([name, value]) => `--${name}: ${value};`)
    .join(' ')

/**
 * The keys must equal the values of `data-status`. Each one feeds both the `filled` selector and a
 * background rule, so a new entry gets its fill and its dark text together.
 */
const statusFills = {
  backlog: 'oklch(0.88 0.035 250)',
  todo: 'oklch(0.88 0.035 250)',
  in_progress: 'oklch(0.84 0.13 68)',
  in_review: 'oklch(0.86 0.1 165)',
  done: 'oklch(0.8 0.09 255)',
  blocked: 'oklch(0.78 0.13 28)',
}
/**
 * A header whose status isn't listed keeps its normal text colour, since it gets no fill.
 */
const filled = `${blocks}:is(${Object.keys(statusFills)
  .map((status) => `[data-status="${status}"]`)
  .join(', ')})`
/**
 * Used twice below: the reduced-motion rule has the same selector and comes later, so it cancels
 * the shift but keeps the shadow. Disabled buttons are excluded in all three of their forms.
 */
const primaryHover = `${raised} [data-slot="button"][data-variant="default"]:not(:disabled, [data-disabled], [aria-disabled="true"]):hover`

/** Rules that can't be expressed with variables. */
export const POP_CSS = `/* Signal colour */
${Object.entries(POP_SIGNALS)
  .filter(([name]) => name !== 'yellow')
  .map(([name, colour]) => `:root${option('signal', name)} { --pop-signal: ${colour}; }`)
  .join('\n')}
${signalled} { --button-primary: var(--pop-signal); --surface-selected: color-mix(in oklab, var(--pop-signal) 35%, oklch(1 0 0)); }
${signalled}.theme-dark { --ring: var(--pop-signal); --floating-shadow: 6px 6px 0 var(--pop-signal); --menu-shadow: 4px 4px 0 var(--pop-signal); --surface-selected: color-mix(in oklab, var(--pop-signal) 22%, oklch(0.2 0 0)); }
${signalled}:is(.theme-dark, ${option('frame', 'ink')}) ${FRAME_ANCHORS} { --sidebar-accent-foreground: var(--pop-signal); --ring: var(--pop-signal); --surface-selected: color-mix(in oklab, var(--pop-signal) 22%, oklch(0.2 0 0)); }

/* Frame */
${light('paper')} ${FRAME_ANCHORS} { --sidebar-accent: oklch(0.974 0.008 95); }
${light('paper')} [data-qv="app-rail"] [aria-current="page"] { ${inkLine} }
${light('ink')} { --app-shell: ${INK}; }
${light('ink')} ${FRAME_ANCHORS} { ${declare(POP_FRAME)} }
${light('signal')} { --app-shell: ${POP_SIGNAL}; }
${light('signal')} ${FRAME_ANCHORS} { --muted-foreground: oklch(0.28 0.02 95); --faint-foreground: oklch(0.38 0.02 95); --sidebar-accent: ${INK}; --sidebar-accent-foreground: ${POP_SIGNAL}; --surface-hover: color-mix(in oklab, ${INK} 12%, transparent); --ring: ${INK}; }

/* Hard shadows */
${primaryHover} { background-color: var(--button-primary, var(--primary)); translate: -2px -2px; box-shadow: 3px 3px 0 var(--surface-border); }
@media (prefers-reduced-motion: reduce) { ${primaryHover} { translate: none; } }

/* Status blocks */
${blocks} { ${inkLine} }
${filled} { --foreground: ${INK}; --muted-foreground: oklch(0.3 0 0); color: var(--foreground); }
${filled} svg { color: var(--foreground); }
${Object.entries(statusFills)
  .map(([status, colour]) => `${blocks}[data-status="${status}"] { background: ${colour}; }`)
  .join('\n')}

/* Outlined labels */
:root${option('outlined-chips', 'on')} [data-qv="label-chip"] { ${inkLine} }

/* Content */
${raised} [data-qv="content"] pre { box-shadow: 3px 3px 0 var(--surface-border); }
[data-qv="content"] a { text-decoration-thickness: 3px; }

/* Navigation */
[data-qv="nav-item"][data-active="true"] { ${inkLine} }`
