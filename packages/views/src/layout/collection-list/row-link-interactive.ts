import type { SyntheticEvent } from 'react'

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** Props for a control inside a row that is a link, so that clicking the control doesn't follow the link. */
export const rowLinkInteractiveProps = { onClick: stop, onAuxClick: stop }
