interface InboxAppRequestProps {
  requestId: string
  /** The chat in which the agent asked. */
  chatSessionId: string | undefined
}

// placeholder: an agent's request to use or connect an app, with its answer
export const InboxAppRequest = (_props: InboxAppRequestProps): null => null
