/** The internal messages between this process and the scripts in its pages. */

/**
 * Sent without a response. `number` counts the messages of a document, so that a blocking request can wait for all
 * earlier ones.
 */
export interface Told {
  document: string
  number: number
  kind: 'send' | 'invoke' | 'context-menu' | 'preload-error' | 'new-window' | 'held-key'
  /** For an invoke: the id that its response must contain. */
  id?: number
  channel: string
  values: unknown[]
}

/** A request for which the page blocks. */
export interface Asked {
  page: number
  document: string
  /** How many messages this document has sent before. */
  after: number
  kind: 'send' | 'navigate' | 'key'
  channel: string
  values: unknown[]
}

/** A key with the fields of Electron's `before-input-event`. */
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

/** A message to a page. */
export type Pushed =
  | { kind: 'message'; channel: string; values: unknown[] }
  | { kind: 'answer'; id: number; value?: unknown; error?: string }
  /** The application has allowed the window to leave this document. */
  | { kind: 'leaving' }
  /** The application didn't use a held key, so the page gets it. */
  | { kind: 'free-key'; input: KeyInput }

/** The settings that each page's isolated script gets. */
export interface PageSettings {
  page: number
  /** The secret name of the events between the two worlds of a page. The page's own scripts never see it. */
  crossing: string
  askAddress: string
  tellAddress: string
  /**
   * Whether the user can close the window with its own button. The page must then prevent that until the
   * application has agreed.
   */
  hasCloseButton: boolean
  arguments: string[]
  process: { platform: string; arch: string; versions: Record<string, string | undefined>; env: Record<string, string> }
}
