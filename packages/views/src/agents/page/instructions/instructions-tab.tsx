import { useKeptText } from '@quorvel/core/drafts/use-kept-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useState, type Ref } from 'react'
import { TextConflictNotice } from '../../../editor/unsaved-text/text-conflict-notice.tsx'
import { ObjectSectionCard } from '../../../layout/object-page/object-section.tsx'
import { ReadonlyContent } from '../../../rich-content/readonly-content.tsx'
import { SettingsViewTabs } from '../../../settings/blocks/settings-view-tabs.tsx'
import { UnsavedFooter } from '../../settings/unsaved-footer.tsx'

interface InstructionsTabProps {
  /** Receives the text field, so that the page can focus it. */
  ref: Ref<HTMLTextAreaElement>
  agent: Agent
  isSaving: boolean
  onSave: (instructions: string) => void
}

/** The editor for an agent's instructions. They are saved exactly as typed, including spaces at the start and end. */
export function InstructionsTab({ ref, agent, isSaving, onSave }: InstructionsTabProps) {
  const { t } = useT('agents')
  const saved = agent.instructions ?? ''
  const systemLayer = agent.system_instructions?.trim() ?? ''
  const { text: value, isEdited, isOutdated, edit, discard } = useKeptText('instructions', agent.id, saved)
  const [mode, setMode] = useState<'write' | 'preview'>('write')
  const label = systemLayer
    ? t(($) => $.tab_body.instructions.workspace_notes_label)
    : t(($) => $.tab_body.instructions.system_prompt_label)
  return (
    <div className="flex flex-col gap-3">
      <p className="text-muted-foreground">
        {systemLayer
          ? t(($) => $.tab_body.instructions.workspace_notes_intro)
          : t(($) => $.tab_body.instructions.intro)}
      </p>
      {systemLayer && <SystemLayer text={systemLayer} />}
      {/* This card doesn't clip its content, because the sticky footer would then scroll out of view. */}
      <ObjectSectionCard>
        <div className="flex flex-wrap items-center gap-3 px-3 py-2">
          {systemLayer && <span className="text-label">{label}</span>}
          <SettingsViewTabs
            label={t(($) => $.tab_body.instructions.mode_aria)}
            value={mode}
            onChange={setMode}
            items={[
              { value: 'write', label: t(($) => $.tab_body.instructions.mode_write) },
              { value: 'preview', label: t(($) => $.tab_body.instructions.mode_preview) },
            ]}
          />
          <span className="ml-auto text-caption text-muted-foreground tabular-nums">
            {t(($) => $.tab_body.instructions.char_count, { count: Array.from(value).length })}
          </span>
        </div>
        {mode === 'write' ? (
          <textarea
            ref={ref}
            name="agent-system-prompt"
            autoComplete="off"
            aria-label={label}
            value={value}
            placeholder={
              systemLayer
                ? t(($) => $.tab_body.instructions.workspace_notes_placeholder)
                : t(($) => $.tab_body.instructions.placeholder)
            }
            className="field-sizing-content block min-h-112 w-full resize-none bg-transparent px-4 py-3 font-mono text-label font-normal focus-inset outline-none placeholder:text-faint-foreground"
            onChange={({ target }) => edit(target.value)}
          />
        ) : (
          <div className="min-h-112 px-4 py-3">
            {value.trim() === '' ? (
              <p className="text-muted-foreground">{t(($) => $.tab_body.instructions.preview_empty)}</p>
            ) : (
              <ReadonlyContent content={value} />
            )}
          </div>
        )}
        <div className="sticky bottom-0 bg-surface">
          {isEdited && isOutdated && !isSaving && <TextConflictNotice />}
          <UnsavedFooter
            className="px-3 py-2"
            isDirty={isEdited}
            isSaving={isSaving}
            onDiscard={discard}
            onSave={() => onSave(value)}
          />
        </div>
      </ObjectSectionCard>
    </div>
  )
}

/** Shows the instructions that the server adds before the agent's own. */
function SystemLayer({ text }: { text: string }) {
  const { t } = useT('agents')
  const [isOpen, setOpen] = useState(false)
  return (
    <ObjectSectionCard>
      <div className="flex items-center gap-3 py-2 pr-2 pl-4">
        <div className="min-w-0 flex-1">
          <p className="text-label">{t(($) => $.tab_body.instructions.system_layer_label)}</p>
          <p className="text-caption text-muted-foreground">{t(($) => $.tab_body.instructions.system_layer_hint)}</p>
        </div>
        <Button variant="ghost" size="sm" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {isOpen
            ? t(($) => $.tab_body.instructions.system_layer_hide)
            : t(($) => $.tab_body.instructions.system_layer_show)}
        </Button>
      </div>
      {isOpen && (
        <pre className="max-h-80 overflow-y-auto px-4 py-3 text-label font-normal whitespace-pre-wrap">{text}</pre>
      )}
    </ObjectSectionCard>
  )
}
