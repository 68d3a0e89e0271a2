import type { MessageBoxOptions, NotificationConstructorOptions, OpenDialogOptions, SaveDialogOptions } from 'electron'

/** What the application asked the system to do. Tests read it through `doors`. */
export const records = {
  badge: 0,
  /** URLs that were opened in the system's browser. */
  openedAddresses: [] as string[],
  openedPaths: [] as string[],
  notifications: [] as { id: number; options: NotificationConstructorOptions; shown: boolean }[],
  messageBoxes: [] as { options: MessageBoxOptions; response?: number }[],
  pickers: [] as { options: OpenDialogOptions | SaveDialogOptions; filePaths?: string[] }[],
  downloads: [] as { url: string; path: string; state: string }[],
  /** The word that a test wants to be marked as misspelled, because there is no spell checker. */
  misspelling: undefined as { word: string; suggestions: string[] } | undefined,
  /** Calls of methods that have no effect here. */
  neutral: [] as { name: string; values: unknown[] }[],
}

export const note = (name: string, ...values: unknown[]): void => void records.neutral.push({ name, values })
