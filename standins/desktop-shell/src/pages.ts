import type { WebContents } from './web-contents.ts'

/** The pages of all open windows by id. */
export const pages = new Map<number, WebContents>()

export const pageOfFrame = (frameId: string): WebContents | undefined =>
  [...pages.values()].find((page) => page.frameId === frameId)
