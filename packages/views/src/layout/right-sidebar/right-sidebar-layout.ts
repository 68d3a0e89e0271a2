import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { useDefaultLayout } from 'react-resizable-panels'

export const RIGHT_SIDEBAR_PANEL = 'sidebar'
export const RIGHT_SIDEBAR_PANELS = ['content', RIGHT_SIDEBAR_PANEL]

/** Returns the saved widths of the page and its sidebar. There is one `layoutId` for each type of page. */
export const useRightSidebarLayout = (layoutId: string) =>
  useDefaultLayout({ id: layoutId, panelIds: RIGHT_SIDEBAR_PANELS, storage: defaultStorage })

export const getAnimatedRightSidebarInitialOpen = (
  fallback: boolean,
  layout: Readonly<Record<string, number>> | undefined,
): boolean => (layout?.[RIGHT_SIDEBAR_PANEL] === undefined ? fallback : layout[RIGHT_SIDEBAR_PANEL] > 0)
