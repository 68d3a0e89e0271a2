import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Pencil } from 'lucide-react'
import { useWakeupDialogs, type WakeupReference } from './wakeup-dialogs.tsx'

interface WakeupInstructionEditorProps extends WakeupReference {
  disabled?: boolean
  triggerStyle?: 'text' | 'icon'
  className?: string
}

/** Button that opens the instruction of a rule for editing. */
export function WakeupInstructionEditor({
  disabled = false,
  triggerStyle = 'text',
  className,
  ...wakeup
}: WakeupInstructionEditorProps) {
  const { t } = useT('issues')
  const { editInstruction } = useWakeupDialogs()
  const label = t(($) => $.wakeups.edit_instruction)
  const common = { disabled, className, onClick: () => editInstruction(wakeup) }
  if (triggerStyle === 'icon')
    return (
      <IconButton size="icon-xs" label={label} {...common}>
        <Pencil />
      </IconButton>
    )
  return (
    <Button variant="ghost" size="sm" {...common}>
      <Pencil />
      {label}
    </Button>
  )
}
