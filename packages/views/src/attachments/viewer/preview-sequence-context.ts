import { createContext, use } from 'react'

export interface PreviewSequence {
  /** Opens the viewer at a file of the page; false when the page has no such file. `stayOnError`: the viewer doesn't skip a broken image. */
  openAt: (key: string, options?: { stayOnError?: boolean }) => boolean
}

export const PreviewSequenceContext = createContext<PreviewSequence>({ openAt: () => false })

/** The files of the page around the caller. Where none were provided, nothing opens. */
export const usePreviewSequence = (): PreviewSequence => use(PreviewSequenceContext)
