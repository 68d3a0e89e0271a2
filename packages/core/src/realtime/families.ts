import { catalogEvents } from './catalog-events.ts'
import { chatEvents } from './chat-events.ts'
import { commentEvents } from './comment-events.ts'
import { connectedAppEvents } from './connected-app-events.ts'
import { docEvents } from './doc-events.ts'
import type { RealtimeFamily } from './family.ts'
import { inboxEvents } from './inbox-events.ts'
import { issueEvents } from './issue-events.ts'
import { runEvents } from './run-events.ts'
import { sourceControlEvents } from './source-control-events.ts'
import { transcriptEvents } from './transcript-events.ts'
import { workspaceEvents } from './workspace-events.ts'

/** All event families. Each also defines what to refetch after a lost connection. */
export const families: RealtimeFamily[] = [
  workspaceEvents,
  issueEvents,
  commentEvents,
  catalogEvents,
  runEvents,
  docEvents,
  chatEvents,
  transcriptEvents,
  inboxEvents,
  connectedAppEvents,
  sourceControlEvents,
]
