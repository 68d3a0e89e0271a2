import { createContext, use } from 'react'

export interface PreviewSequence {
  /**
   * Opens a file of the page in the viewer. Returns false if the page doesn't contain the file. With `stayOnError`, the
   * viewer shows a broken image instead of skipping it.
   */
  openAt: (key: string, options?: { stayOnError?: boolean }) => boolean
}

export const PreviewSequenceContext = createContext<PreviewSequence>({ openAt: () => false })

/** Returns the viewer for the files of the surrounding page. Without a provider, `openAt` does nothing. */
export const usePreviewSequence = (): PreviewSequence => use(PreviewSequenceContext)
