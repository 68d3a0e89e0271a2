import { useKeptText } from '@quorvel/core/drafts/use-kept-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { DiscardQuestion } from '@quorvel/ui/components/discard-question.tsx'
import { focusShownField } from '@quorvel/ui/lib/focus-shown-field.ts'
import { Pencil, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { ObjectSection, ObjectSectionAction } from '../../../layout/object-page/object-section.tsx'
import { ClampedCard } from '../../../rich-content/clamped-card.tsx'
import { ReadonlyContent } from '../../../rich-content/readonly-content.tsx'
import type { UpdateAgent } from '../../use-agent-actions.ts'
import { InstructionsTab } from './instructions-tab.tsx'

interface AgentInstructionsSectionProps {
  agent: Agent
  canEdit: boolean
  onUpdate: UpdateAgent
}

/** Shows the agent's instructions, which can be edited in place. */
export function AgentInstructionsSection({ agent, canEdit, onUpdate }: AgentInstructionsSectionProps) {
  const { t } = useT('agents')
  const kept = useKeptText('instructions', agent.id, agent.instructions ?? '')
  const [isEditing, setEditing] = useState(canEdit && kept.isEdited)
  const [isSaving, setSaving] = useState(false)
  const [isAsking, setAsking] = useState(false)
  const field = useRef<HTMLTextAreaElement>(null)
  const stop = () => {
    setEditing(false)
    setAsking(false)
  }
  const save = async (instructions: string) => {
    setSaving(true)
    try {
      await onUpdate(agent.id, { instructions })
      if (kept.settle(instructions)) stop()
    } catch {
      // `onUpdate` has already shown the error. The editor keeps the text.
    }
    setSaving(false)
  }
  return (
    <ObjectSection
      title={t(($) => $.tabs.instructions)}
      action={
        canEdit &&
        (isEditing ? (
          <ObjectSectionAction icon={X} disabled={isSaving} onClick={() => (kept.isEdited ? setAsking(true) : stop())}>
            {t(($) => $.inspector.cancel)}
          </ObjectSectionAction>
        ) : (
          <ObjectSectionAction icon={Pencil} onClick={() => focusShownField(field, () => setEditing(true))}>
            {t(($) => $.sections.edit)}
          </ObjectSectionAction>
        ))
      }
    >
      {isEditing ? (
        <InstructionsTab ref={field} agent={agent} isSaving={isSaving} onSave={(text) => void save(text)} />
      ) : (
        <InstructionsPreview content={agent.instructions ?? ''} />
      )}
      <DiscardQuestion
        open={isAsking}
        onKeep={() => setAsking(false)}
        onDiscard={() => {
          kept.discard()
          stop()
        }}
      />
    </ObjectSection>
  )
}

function InstructionsPreview({ content }: { content: string }) {
  const { t } = useT('agents')
  if (content.trim() === '') return <p className="text-muted-foreground">{t(($) => $.sections.instructions_empty)}</p>
  return (
    <ClampedCard collapsedClass="max-h-24">
      <ReadonlyContent content={content} />
    </ClampedCard>
  )
}
