import { createContext } from 'react'

/** The context that links in a text need. */
export interface RichLinks {
  slug: string | null
  appOrigin: string
  isAttachment: (address: string) => boolean
}

export const RichLinksContext = createContext<RichLinks>({ slug: null, appOrigin: '', isAttachment: () => false })
