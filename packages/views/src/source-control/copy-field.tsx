import { cn } from '@quorvel/core/lib/cn.ts'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { FieldLabel } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useEffect, useState } from 'react'

const CHECK_DURATION = 2000

interface CopyFieldProps {
  id: string
  label: string
  value: string
  copyLabel: string
  mono?: boolean
  /** Resolves to false when copying failed. */
  onCopy: (value: string) => Promise<boolean>
}

/** A read-only field with a copy button. */
export function CopyField({ id, label, value, copyLabel, mono = false, onCopy }: CopyFieldProps) {
  /** Changes with each copy, which restarts the timer of the check mark. */
  const [copies, setCopies] = useState(0)
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (copies === 0) return undefined
    const timer = setTimeout(() => setCopied(false), CHECK_DURATION)
    return () => clearTimeout(timer)
  }, [copies])
  const copy = async () => {
    if (!(await onCopy(value))) return
    setCopied(true)
    setCopies((count) => count + 1)
  }
  return (
    <div className="grid gap-1.5">
      <FieldLabel htmlFor={id}>{label}</FieldLabel>
      <div className="flex items-center gap-1.5">
        <Input id={id} readOnly value={value} className={cn(mono && 'font-mono')} />
        <IconButton size="icon" label={`${copyLabel}: ${label}`} onClick={() => void copy()}>
          <CopyCheckIcon copied={copied} />
        </IconButton>
      </div>
    </div>
  )
}
