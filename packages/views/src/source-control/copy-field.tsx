import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { FieldLabel } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useCopyWithToast } from '../platform/use-copy-with-toast.ts'

interface CopyFieldProps {
  id: string
  label: string
  value: string
  mono?: boolean
}

/** A read-only field with a copy button. */
export function CopyField({ id, label, value, mono = false }: CopyFieldProps) {
  const { t } = useT('settings')
  const { copied, copy } = useCopyWithToast(
    t(($) => $.vcs.copied),
    t(($) => $.vcs.copy_failed),
  )
  return (
    <div className="grid gap-1.5">
      <FieldLabel htmlFor={id}>{label}</FieldLabel>
      <div className="flex items-center gap-1.5">
        <Input id={id} readOnly value={value} className={cn(mono && 'font-mono')} />
        <IconButton size="icon" label={`${t(($) => $.vcs.copy)}: ${label}`} onClick={() => void copy(value)}>
          <CopyCheckIcon copied={copied} />
        </IconButton>
      </div>
    </div>
  )
}
