import type { RefObject } from 'react'

export interface LinkHover {
  visible: boolean
  href: string
  anchorEl: HTMLAnchorElement | null
}

const nothing: LinkHover = { visible: false, href: '', anchorEl: null }

// placeholder: the link under the pointer
export const useLinkHover = (_containerRef: RefObject<HTMLElement | null>, _disabled: boolean): LinkHover => nothing

// placeholder: a link's address with buttons to copy and open it
export function LinkHoverCard(_props: LinkHover): null {
  return null
}
