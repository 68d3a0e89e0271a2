import { createContext, use, type ReactNode } from 'react'

const ImageThumbnailsContext = createContext(false)

interface ImageThumbnailsProviderProps {
  enabled: boolean
  children: ReactNode
}

/** For pages that draw images smaller than they are: there the server's smaller copies are loaded. The viewer shows the full images. */
export const ImageThumbnailsProvider = ({ enabled, children }: ImageThumbnailsProviderProps) => (
  <ImageThumbnailsContext value={enabled}>{children}</ImageThumbnailsContext>
)

export const useImageThumbnails = (): boolean => use(ImageThumbnailsContext)
