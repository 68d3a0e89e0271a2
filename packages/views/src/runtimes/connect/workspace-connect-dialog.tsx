export interface WorkspaceConnectDialogProps {
  workspaceId: string
  /** Whose new machine the dialog waits for. */
  userId: string | undefined
  onClose: () => void
}

// placeholder: the commands that connect another machine, and the wait until it is there
export const WorkspaceConnectDialog = (_: WorkspaceConnectDialogProps) => null
