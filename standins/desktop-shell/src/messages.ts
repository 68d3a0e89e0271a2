/** What the scripts in a page and this process tell each other, beside the application's own messages. */

/** One way, through the binding. `number` counts within a document, so that a blocking ask can wait for what was told before it. */
export interface Told {
  document: string
  number: number
  kind: 'send' | 'invoke' | 'context-menu' | 'preload-error' | 'new-window' | 'held-key'
  /** For an invoke: what its answer names. */
  id?: number
  channel: string
  values: unknown[]
}

/** The page waits for the answer. */
export interface Asked {
  page: number
  document: string
  /** How many messages this document has told before. */
  after: number
  kind: 'send' | 'navigate' | 'key'
  channel: string
  values: unknown[]
}

/** A key as `before-input-event` tells of it. */
export interface KeyInput extends Record<
  'shift' | 'control' | 'alt' | 'meta' | 'isAutoRepeat' | 'isComposing',
  boolean
> {
  type: 'keyDown'
  key: string
  code: string
  location: number
  modifiers: string[]
}

/** To a page. */
export type Pushed =
  | { kind: 'message'; channel: string; values: unknown[] }
  | { kind: 'answer'; id: number; value?: unknown; error?: string }
  /** The window may leave this document: it was asked already. */
  | { kind: 'leaving' }
  /** The application has left a held key to the page. */
  | { kind: 'free-key'; input: KeyInput }

/** What the isolated script is given at its start. */
export interface PageSettings {
  page: number
  /** Joins the two worlds of a page; the page's own scripts never learn it. */
  crossing: string
  askAddress: string
  tellAddress: string
  /** Whether a person can close the window by its own button, which the page must hold until the application has agreed. */
  hasCloseButton: boolean
  arguments: string[]
  process: { platform: string; arch: string; versions: Record<string, string | undefined>; env: Record<string, string> }
}
