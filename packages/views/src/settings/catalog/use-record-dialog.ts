import { useState } from 'react'

/**
 * State of the dialog that creates and edits the records of a list. `openDialog` gets the record to edit, or nothing for a
 * new one. While the dialog is open, it follows what somebody else changes in the record.
 */
export function useRecordDialog<Item extends { id: string }>(records: readonly Item[]) {
  const [open, setOpen] = useState(false)
  // Stays after closing, so that the dialog doesn't change while it fades.
  const [opened, setOpened] = useState<Item>()
  return {
    openDialog: (record?: Item) => {
      setOpened(record)
      setOpen(true)
    },
    edited: records.find(({ id }) => id === opened?.id) ?? opened,
    dialog: { open, onOpenChange: setOpen },
  }
}
