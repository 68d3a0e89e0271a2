import { createLogger } from '@quorvel/core/logger.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { useState } from 'react'

const logger = createLogger('right-sidebar')

/**
 * Returns the saved width of a page's right sidebar in pixels, and a function to save it. The width is 0 if the sidebar
 * was closed. There is one `layoutId` for each type of page.
 */
export function useRightSidebarWidth(layoutId: string) {
  const key = `${layoutId}_sidebar_width`
  const [savedWidth] = useState(() => {
    const saved = Number.parseInt(defaultStorage.getItem(key) ?? '', 10)
    return Number.isNaN(saved) ? undefined : saved
  })
  const saveWidth = (width: number) => {
    try {
      defaultStorage.setItem(key, String(width))
    } catch (error) {
      logger.warn('the width of the sidebar could not be saved', error)
    }
  }
  return { savedWidth, saveWidth }
}

export const getAnimatedRightSidebarInitialOpen = (fallback: boolean, savedWidth: number | undefined): boolean =>
  savedWidth === undefined ? fallback : savedWidth > 0
