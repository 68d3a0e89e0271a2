import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'

/** Props for a control inside a row that is a link, so that clicking the control doesn't follow the link. */
export const rowLinkInteractiveProps = { onClick: stopPropagation, onAuxClick: stopPropagation }
