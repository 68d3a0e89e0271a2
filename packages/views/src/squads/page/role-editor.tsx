import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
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

/** Shows a member's role in a squad, which is free text. Clicking it opens a text field. */
export function RoleEditor({ value, onSave }: RoleEditorProps) {
  const { t } = useT('squads')
  const [isEditing, setEditing] = useState(false)
  if (isEditing) return <RoleField value={value} onSave={onSave} onEnd={() => setEditing(false)} />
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
}

function RoleField({ value, onSave, onEnd }: RoleEditorProps & { onEnd: () => void }) {
  const { t } = useT('squads')
  const { draft, edit } = useMergedDraft(value)
  const [isSaving, setSaving] = useState(false)
  const commit = async () => {
    const role = draft.trim()
    if (isSaving) return
    if (role === value.trim()) {
      onEnd()
      return
    }
    setSaving(true)
    try {
      await onSave(role)
      onEnd()
    } catch {
      // The caller has already shown the error. Keep the field open.
    }
    setSaving(false)
  }
  return (
    <Input
      ref={focusOnMount}
      value={draft}
      readOnly={isSaving}
      aria-label={t(($) => $.role_editor.placeholder)}
      placeholder={t(($) => $.role_editor.placeholder)}
      className="h-6 w-36 text-caption"
      onValueChange={(next) => edit(() => next)}
      onBlur={() => void commit()}
      onKeyDown={(event) => {
        if (isImeComposing(event.nativeEvent)) return
        if (event.key === 'Escape') {
          // Escape does nothing during a save, because the text is needed again if the save fails.
          if (!isSaving) onEnd()
        } else if (event.key === 'Enter') void commit()
        else return
        event.preventDefault()
        event.stopPropagation()
      }}
    />
  )
}
