import type { MessageBoxOptions, NotificationConstructorOptions, OpenDialogOptions, SaveDialogOptions } from 'electron'

/** What the stand-in was asked to do outside its windows. Tests read it through the doors. */
export const records = {
  badge: 0,
  /** Addresses handed to the system's browser. */
  openedAddresses: [] as string[],
  openedPaths: [] as string[],
  notifications: [] as { id: number; options: NotificationConstructorOptions; shown: boolean }[],
  messageBoxes: [] as { options: MessageBoxOptions; response?: number }[],
  pickers: [] as { options: OpenDialogOptions | SaveDialogOptions; filePaths?: string[] }[],
  downloads: [] as { url: string; path: string; state: string }[],
  /** There is no spell checker; a test says which word it would have marked. */
  misspelling: undefined as { word: string; suggestions: string[] } | undefined,
  /** Calls that have no effect here, by the name of their method. */
  neutral: [] as { name: string; values: unknown[] }[],
}

export const note = (name: string, ...values: unknown[]): void => void records.neutral.push({ name, values })
