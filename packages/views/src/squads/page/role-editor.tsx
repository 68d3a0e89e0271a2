import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useState } from 'react'

interface RoleEditorProps {
  value: string
  /** Must reject if the request fails. The caller shows the error. */
  onSave: (role: string) => Promise<unknown>
}

/** Field for a member's role in a squad, which is free text. */
export function RoleEditor({ value, onSave }: RoleEditorProps) {
  const { t } = useT('squads')
  const [isEditing, setEditing] = useState(false)
  /** Undefined until something is typed, so that the field follows changes by others. */
  const [typed, setTyped] = useState<string>()
  const [isSaving, setSaving] = useState(false)
  if (!isEditing)
    return (
      <button
        type="button"
        onClick={() => setEditing(true)}
        className={cn(
          'max-w-full min-w-0 truncate rounded-xs px-1 text-caption text-muted-foreground hover:bg-accent',
          value ? '-mr-1 -ml-2' : '-mx-1',
        )}
      >
        {value ? (
          `· ${value}`
        ) : (
          <em className="opacity-0 group-focus-within/member:opacity-100 group-hover/member:opacity-100 [@media(hover:none)]:opacity-100">
            {t(($) => $.role_editor.empty)}
          </em>
        )}
      </button>
    )
  const close = () => {
    setEditing(false)
    setTyped(undefined)
  }
  const commit = async () => {
    const role = typed?.trim()
    if (isSaving) return
    if (role === undefined || role === value.trim()) {
      close()
      return
    }
    setSaving(true)
    try {
      await onSave(role)
      close()
    } catch {
      // The caller has already shown the error. Keep the field open.
    }
    setSaving(false)
  }
  return (
    <Input
      ref={focusOnMount}
      value={typed ?? value}
      readOnly={isSaving}
      aria-label={t(($) => $.role_editor.placeholder)}
      placeholder={t(($) => $.role_editor.placeholder)}
      className="h-6 w-36 text-caption"
      onValueChange={setTyped}
      onBlur={() => void commit()}
      onKeyDown={(event) => {
        if (isImeComposing(event.nativeEvent)) return
        if (event.key === 'Escape') close()
        else if (event.key === 'Enter') void commit()
        else return
        event.preventDefault()
        event.stopPropagation()
      }}
    />
  )
}
