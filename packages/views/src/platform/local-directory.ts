import type { LocalDirectoryResult, PickDirectoryResult } from '@quorvel/core/desktop/bridge.ts'
import { desktopAPI, unsupported, type Unsupported } from './desktop-bridge.ts'

/** Whether the page can access folders on this machine. */
export const isDesktopShell = (): boolean => typeof desktopAPI()?.pickDirectory === 'function'

export const pickDirectory = async (defaultPath?: string): Promise<PickDirectoryResult | Unsupported> =>
  desktopAPI()?.pickDirectory?.(defaultPath) ?? unsupported

export const validateLocalDirectory = async (path: string): Promise<LocalDirectoryResult | Unsupported> =>
  desktopAPI()?.validateLocalDirectory?.(path) ?? unsupported
