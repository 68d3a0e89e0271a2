import { createContext } from 'react'

/** What the links of a text need to know of the page around them. */
export interface RichLinks {
  slug: string | null
  appOrigin: string
  isAttachment: (address: string) => boolean
}

export const RichLinksContext = createContext<RichLinks>({ slug: null, appOrigin: '', isAttachment: () => false })
