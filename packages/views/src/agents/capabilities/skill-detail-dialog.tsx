import type { RuntimeLocalSkill } from '@quorvel/core/agents/runtime-skills.ts'
import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { showExactly } from '@quorvel/core/lib/show-exactly.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { breakLongWords } from '@quorvel/ui/lib/long-word.tsx'
import { useState } from 'react'

export type SelectedSkill = { kind: 'workspace'; id: string } | { kind: 'runtime'; skill: RuntimeLocalSkill }

interface SkillDetailDialogProps {
  selected: SelectedSkill | null
  /** The selected skill of the workspace. Undefined while it is loading, and for a skill of the runtime. */
  workspaceSkill: Skill | undefined
  loading: boolean
  error: Error | null
  onOpenChange: (open: boolean) => void
}

/** A dialog that shows a skill. Nothing can be changed in it. */
export function SkillDetailDialog({ selected, workspaceSkill, loading, error, onOpenChange }: SkillDetailDialogProps) {
  const { t } = useT('agents')
  const failureText = useFailureText()
  // Keeps the last skill, so that the content stays visible during the closing animation.
  const [shown, setShown] = useState({ selected, workspaceSkill })
  if (selected && (shown.selected !== selected || shown.workspaceSkill !== workspaceSkill))
    setShown({ selected, workspaceSkill })
  const local = shown.selected?.kind === 'runtime' ? shown.selected.skill : undefined
  const skill = local ? undefined : shown.workspaceSkill
  const description = local?.description || skill?.description
  return (
    <Dialog open={selected !== null} onOpenChange={onOpenChange}>
      <DialogContent className="max-h-[calc(100%-2rem)] sm:max-w-2xl">
        <DialogHeader>
          <div className="flex items-center gap-2">
            <DialogTitle>
              {showExactly(local?.name ?? skill?.name ?? '') || t(($) => $.tab_body.skills.detail_title)}
            </DialogTitle>
            <Badge variant="secondary">
              {local ? t(($) => $.tab_body.skills.inherited_badge) : t(($) => $.tab_body.skills.workspace_badge)}
            </Badge>
          </div>
          {description && <DialogDescription>{showExactly(description)}</DialogDescription>}
        </DialogHeader>
        {loading && selected?.kind === 'workspace' ? (
          <p role="status" className="flex items-center gap-2 text-muted-foreground">
            <Spinner />
            {t(($) => $.tab_body.skills.detail_loading)}
          </p>
        ) : local ? (
          <RuntimeSkillFacts skill={local} />
        ) : skill ? (
          <WorkspaceSkillText skill={skill} />
        ) : (
          error && (
            <p role="alert" className="text-destructive">
              {failureText(error)}
            </p>
          )
        )}
      </DialogContent>
    </Dialog>
  )
}

function RuntimeSkillFacts({ skill }: { skill: RuntimeLocalSkill }) {
  const { t } = useT('agents')
  const facts = [
    [t(($) => $.tab_body.skills.detail_source), skill.source_path],
    [t(($) => $.tab_body.skills.detail_provider), skill.provider],
    ...(skill.plugin ? [[t(($) => $.tab_body.skills.detail_plugin), skill.plugin]] : []),
    [t(($) => $.tab_body.skills.detail_files), skill.file_count],
  ]
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-6 gap-y-2">
      {facts.map(([label, value]) => (
        <div key={label} className="contents">
          <dt className="text-muted-foreground">{label}</dt>
          <dd className="font-mono text-label font-normal break-all">{value}</dd>
        </div>
      ))}
    </dl>
  )
}

function WorkspaceSkillText({ skill: { content, files } }: { skill: Skill }) {
  const { t } = useT('agents')
  return (
    <>
      <pre className="min-h-0 flex-1 overflow-y-auto rounded-md bg-surface-sunken p-3 font-mono text-label font-normal wrap-anywhere whitespace-pre-wrap select-text">
        {breakLongWords(showExactly(content))}
      </pre>
      {files.length > 0 && (
        <section className="flex flex-col gap-2">
          <h3 className="text-caption font-medium text-muted-foreground">
            {t(($) => $.tab_body.skills.detail_supporting_files)}
          </h3>
          <ul className="flex flex-wrap gap-1.5">
            {files.map(({ path }) => (
              <li key={path}>
                <Badge variant="outline" className="h-auto min-h-5 font-mono wrap-anywhere whitespace-normal">
                  {showExactly(path)}
                </Badge>
              </li>
            ))}
          </ul>
        </section>
      )}
    </>
  )
}
