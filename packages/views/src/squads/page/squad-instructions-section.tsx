import { useKeptText } from '@quorvel/core/drafts/use-kept-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { fieldFocusWithin } from '@quorvel/ui/lib/field-styles.ts'
import { focusShownField } from '@quorvel/ui/lib/focus-shown-field.ts'
import { Pencil, Save } from 'lucide-react'
import { useRef, useState, type RefObject } from 'react'
import { TextFrame } from '../../editor/composer/text-frame.tsx'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { TextConflictNotice } from '../../editor/unsaved-text/text-conflict-notice.tsx'
import { isSameText } from '../../editor/unsaved-text/text-saves.ts'
import { ObjectSection, ObjectSectionAction, ObjectSectionCard } from '../../layout/object-page/object-section.tsx'
import { ReadonlyContent } from '../../rich-content/readonly-content.tsx'

interface SquadInstructionsSectionProps {
  squad: Squad
  canManage: boolean
  /** Must reject if the request fails. The caller shows the error. */
  onSave: (instructions: string) => Promise<unknown>
}

/** The instructions that all members of a squad receive. */
export function SquadInstructionsSection({ squad, canManage, onSave }: SquadInstructionsSectionProps) {
  const { t } = useT('squads')
  const saved = squad.instructions ?? ''
  const { isEdited } = useKeptText('instructions', squad.id, saved)
  const [isEditing, setEditing] = useState(canManage && isEdited)
  const editor = useRef<ContentEditorHandle>(null)
  return (
    <ObjectSection
      title={t(($) => $.detail.instructions)}
      action={
        canManage &&
        !isEditing && (
          <ObjectSectionAction icon={Pencil} onClick={() => focusShownField(editor, () => setEditing(true))}>
            {t(($) => $.detail.edit)}
          </ObjectSectionAction>
        )
      }
    >
      {isEditing ? (
        <InstructionsEditor
          key={squad.id}
          editor={editor}
          squadId={squad.id}
          saved={saved}
          onSave={onSave}
          onEnd={() => setEditing(false)}
        />
      ) : saved ? (
        <ObjectSectionCard className="px-4 py-3">
          <ReadonlyContent content={saved} />
        </ObjectSectionCard>
      ) : (
        <p className="text-muted-foreground">{t(($) => $.instructions_tab.description)}</p>
      )}
    </ObjectSection>
  )
}

interface InstructionsEditorProps extends Pick<SquadInstructionsSectionProps, 'onSave'> {
  editor: RefObject<ContentEditorHandle | null>
  squadId: string
  saved: string
  onEnd: () => void
}

function InstructionsEditor({ editor, squadId, saved, onSave, onEnd }: InstructionsEditorProps) {
  const { t } = useT('squads')
  const { text, isEdited, isOutdated, edit, discard, settle } = useKeptText('instructions', squadId, saved)
  const [isSaving, setSaving] = useState(false)
  const save = async () => {
    setSaving(true)
    try {
      // The editor reports changes with a delay. Get the current text, which includes the last keystrokes.
      const sent = editor.current?.flushPendingUpdate() ?? text
      edit(sent)
      await onSave(sent)
      const late = editor.current?.flushPendingUpdate()
      if (typeof late === 'string') edit(late)
      if (settle(sent)) onEnd()
    } catch {
      // The caller has already shown the error. Keep the text.
    }
    setSaving(false)
  }
  const cancel = () => {
    // The editor reports its text with a delay. Without this call, it would report the last keys when it unmounts,
    // after the edit was discarded.
    editor.current?.flushPendingUpdate()
    discard()
    onEnd()
  }
  return (
    <div className="flex flex-col gap-2">
      <p className="text-muted-foreground">{t(($) => $.instructions_tab.description)}</p>
      <TextFrame
        focusText={() => editor.current?.focus()}
        className={`min-h-40 rounded-card border border-input bg-surface px-4 py-3 ${fieldFocusWithin}`}
      >
        <ContentEditor
          ref={editor}
          value={text}
          placeholder={t(($) => $.instructions_tab.placeholder)}
          ariaLabel={t(($) => $.detail.instructions)}
          debounceMs={150}
          flushPendingOnUnmount
          disableMentions
          // `base` is the saved text that the user started to edit. It is kept with the draft if a colleague has saved
          // another text since then. The page uses it to warn the user that saving would overwrite the colleague's text.
          onUpdate={(next, base) => edit(next, isEdited || isSameText(base, saved) ? undefined : base)}
        />
      </TextFrame>
      {isEdited && isOutdated && !isSaving && <TextConflictNotice />}
      <div className="flex items-center justify-end gap-2">
        {isEdited && (
          <span className="text-caption text-muted-foreground">{t(($) => $.instructions_tab.unsaved_changes)}</span>
        )}
        <Button variant="outline" size="sm" disabled={isSaving} onClick={cancel}>
          {t(($) => $.detail.cancel)}
        </Button>
        <Button size="sm" loading={isSaving} disabled={!isEdited || isSaving} onClick={() => void save()}>
          {!isSaving && <Save />}
          {t(($) => $.instructions_tab.save_button)}
        </Button>
      </div>
    </div>
  )
}
