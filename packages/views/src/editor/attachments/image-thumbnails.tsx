import { createContext, use, type ReactNode } from 'react'

const ImageThumbnailsContext = createContext(false)

interface ImageThumbnailsProviderProps {
  enabled: boolean
  children: ReactNode
}

/** Makes all images inside it load the server's thumbnails. The viewer still shows the full images. */
export const ImageThumbnailsProvider = ({ enabled, children }: ImageThumbnailsProviderProps) => (
  <ImageThumbnailsContext value={enabled}>{children}</ImageThumbnailsContext>
)

export const useImageThumbnails = (): boolean => use(ImageThumbnailsContext)
