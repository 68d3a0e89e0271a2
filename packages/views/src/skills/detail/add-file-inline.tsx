/*
 * A small inline form that asks for the path of a new file. The button and the Enter key both end
 * in `add`, which checks the path and either shows the problem or passes the trimmed path to
 * `onAdd`. The check is also exported as a hook that turns problem codes into translated messages.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useCallback, useState } from 'react'
import { filePathProblem } from './file-paths.ts'

/**
 * The returned function gives an empty text for a usable path, so callers can test the message
 * itself. It keeps its identity until `t` changes.
 */
export function useValidateNewFilePath(): (path: string, existingPaths: readonly string[]) => string {
  const { t } = useT('skills')
  return useCallback(
    (path, existingPaths) => {
      const problem = filePathProblem(path, existingPaths)
      return problem ? t(($) => $.detail.add_file.errors[problem]) : ''
    },
    [t],
  )
}

interface AddFileInlineProps {
  existingPaths: readonly string[]
  onAdd: (path: string) => void
  onCancel: () => void
}

export function AddFileInline({ existingPaths, onAdd, onCancel }: AddFileInlineProps) {
  const { t } = useT('skills')
  const validate = useValidateNewFilePath()
  const [path, setPath] = useState('')
  const [problem, setProblem] = useState('')
  const add = () => {
    // The check trims for itself, so the path has to be trimmed again for `onAdd`: ` notes.md ` is
    // added as `notes.md`.
    const message = validate(path, existingPaths)
    setProblem(message)
    if (!message) onAdd(path.trim())
  }
  return (
    <form
      className="flex flex-col gap-1.5 px-1 py-1.5"
      onSubmit={(event) => {
        event.preventDefault()
        add()
      }}
    >
      <Input
        ref={focusOnMount}
        value={path}
        aria-label={t(($) => $.detail.files.add_file)}
        aria-invalid={problem !== ''}
        placeholder={t(($) => $.detail.add_file.placeholder)}
        className="h-7 font-mono text-caption"
        onChange={(event) => {
          setPath(event.target.value)
          setProblem('')
        }}
        onKeyDown={(event) => {
          // While an input method is composing, Enter and Escape belong to it and must not add or
          // cancel.
          if (isImeComposing(event.nativeEvent)) return
          if (event.key === 'Escape') onCancel()
          if (event.key !== 'Enter') return
          // The new file's editor gets the focus immediately, so the Enter key would otherwise insert a line break there.
          event.preventDefault()
          // Preventing the key's default also stops the form from submitting, so `add` is called
          // here and runs just once.
          add()
        }}
      />
      <FieldError>{problem}</FieldError>
      <div className="flex gap-1.5">
        <Button type="submit" size="xs">
          {t(($) => $.detail.add_file.add)}
        </Button>
        <Button size="xs" variant="ghost" onClick={onCancel}>
          {t(($) => $.detail.add_file.cancel)}
        </Button>
      </div>
    </form>
  )
}
