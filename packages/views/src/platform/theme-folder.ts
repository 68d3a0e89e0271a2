import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { desktopAPI } from './desktop-bridge.ts'
import { ifComplete } from './if-complete.ts'

const operations = ['readThemeFolder', 'onThemeFolderChange', 'openThemeFolder', 'writeThemeFolder'] as const

export type ThemeFolderAPI = Pick<DesktopAPI, (typeof operations)[number]>

/** The folder of theme packages, where there is one. */
export const themeFolderAPI = (): ThemeFolderAPI | undefined => ifComplete(desktopAPI(), operations)
