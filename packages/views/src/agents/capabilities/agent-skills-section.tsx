import { api } from '@quorvel/core/api/client.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { skillListOptions } from '@quorvel/core/skills/skill-data.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useQuery } from '@tanstack/react-query'
import { Plus, Settings2, X } from 'lucide-react'
import { useState } from 'react'
import { ObjectSection, ObjectSectionAction } from '../../layout/object-page/object-section.tsx'
import { SkillIcon } from '../../skills/skill-icon.tsx'
import { SkillAddDialog } from './skill-add-dialog.tsx'
import { useAgentSkillChange } from './use-agent-skill-change.ts'

export interface AgentSkillsSectionProps {
  agent: Agent
  canEdit: boolean
  /** Opens the skills in the agent's settings. */
  onManage: () => void
}

/** The section of an agent's page that lists its skills. */
export function AgentSkillsSection({ agent, canEdit, onManage }: AgentSkillsSectionProps) {
  const { t } = useT('agents')
  const { data: workspaceSkills } = useQuery(skillListOptions(useWorkspaceId()))
  const { busyId, change } = useAgentSkillChange()
  const [isAdding, setAdding] = useState(false)
  const skills = agent.skills ?? []
  return (
    <ObjectSection
      title={t(($) => $.tabs.skills)}
      count={skills.length}
      action={
        <>
          <ObjectSectionAction icon={Settings2} onClick={onManage}>
            {t(($) => $.sections.manage)}
          </ObjectSectionAction>
          {canEdit && (
            <ObjectSectionAction icon={Plus} disabled={!workspaceSkills?.length} onClick={() => setAdding(true)}>
              {t(($) => $.sections.add)}
            </ObjectSectionAction>
          )}
        </>
      }
    >
      {skills.length === 0 ? (
        <p className="text-muted-foreground">{t(($) => $.tab_body.skills.empty_title)}</p>
      ) : (
        <ul className="flex flex-wrap gap-1.5">
          {skills.map(({ id, name, enabled = true }) => (
            <li
              key={id}
              className="flex h-8 max-w-60 items-center gap-1.5 rounded-md border border-surface-border bg-surface px-2.5"
            >
              <SkillIcon className="size-3.5 text-muted-foreground" />
              <span className={cn('truncate', !enabled && 'text-muted-foreground')}>{name}</span>
              {canEdit && (
                <button
                  type="button"
                  aria-label={t(($) => $.tab_body.skills.remove_aria, { name })}
                  disabled={busyId !== null}
                  onClick={() =>
                    void change(
                      id,
                      () => api.removeAgentSkill(agent.id, id),
                      t(($) => $.tab_body.skills.remove_failed_toast),
                    )
                  }
                  className="-mr-1 grid size-5 flex-none place-items-center rounded-xs text-muted-foreground hover:bg-accent hover:text-foreground"
                >
                  {busyId === id ? <Spinner className="size-3" /> : <X size={12} aria-hidden />}
                </button>
              )}
            </li>
          ))}
        </ul>
      )}
      {canEdit && <SkillAddDialog agent={agent} open={isAdding} onOpenChange={setAdding} />}
    </ObjectSection>
  )
}
