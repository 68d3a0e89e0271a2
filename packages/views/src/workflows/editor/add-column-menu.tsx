import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { StatusName } from '../../issues/glyphs/status-name.tsx'
import { PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'

const MAX_NAME_LENGTH = 60

interface AddColumnMenuProps {
  /** The keys of statuses that the workflow doesn't have yet. */
  statusOptions: readonly string[]
  canCreateStatus: boolean
  onAddStatus: (statusKey: string) => void
  onAddNew: (name: string) => void
}

/** Menu for adding a column to a workflow, with an existing or a new status. */
export function AddColumnMenu({ statusOptions, canCreateStatus, onAddStatus, onAddNew }: AddColumnMenuProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(false)
  const [name, setName] = useState('')
  const close = () => {
    setOpen(false)
    setName('')
  }
  const addNew = () => {
    if (!name.trim()) return
    onAddNew(name.trim())
    close()
  }
  const label = t(($) => $.workflows.editor.new_status_name)
  return (
    <PropertyPicker
      open={open}
      onOpenChange={(next) => (next ? setOpen(true) : close())}
      align="start"
      width="w-64"
      triggerRender={<Button variant="ghost" size="sm" className="w-fit" />}
      trigger={
        <>
          <Plus />
          {t(($) => $.workflows.editor.add_column)}
        </>
      }
      footer={
        canCreateStatus && (
          <form
            className="flex gap-1.5 p-1"
            onSubmit={(event) => {
              event.preventDefault()
              // Prevents Enter from also submitting the form around the page.
              event.stopPropagation()
              addNew()
            }}
          >
            <Input
              aria-label={label}
              placeholder={t(($) => $.workflows.editor.add_new_status)}
              maxLength={MAX_NAME_LENGTH}
              value={name}
              className="h-7"
              onChange={({ target }) => setName(target.value)}
            />
            <Button type="submit" size="sm" disabled={!name.trim()}>
              {t(($) => $.workflows.editor.add)}
            </Button>
          </form>
        )
      }
    >
      {statusOptions.length === 0 && (
        <p className="px-2 py-1.5 text-caption text-muted-foreground">{t(($) => $.workflows.editor.no_other_status)}</p>
      )}
      {statusOptions.map((key) => (
        <PickerItem
          key={key}
          onClick={() => {
            onAddStatus(key)
            close()
          }}
        >
          <StatusName status={key} />
        </PickerItem>
      ))}
    </PropertyPicker>
  )
}
