import type { SyntheticEvent } from 'react'

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** For a control or a link inside a row that is a link itself: a click there is not one on the row. */
export const rowLinkInteractiveProps = { onClick: stop, onAuxClick: stop }
