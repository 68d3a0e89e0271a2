interface AutoArchivePromptDialogProps {
  wsId: string
  /** A notification is open on the Inbox page. */
  active: boolean
}

// placeholder: asks once which of the member's own actions archive a notification
export const AutoArchivePromptDialog = (_props: AutoArchivePromptDialogProps): null => null
