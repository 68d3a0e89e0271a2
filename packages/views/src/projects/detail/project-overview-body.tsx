import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { EmojiPicker } from '@quorvel/ui/components/emoji/emoji-picker.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useState } from 'react'
import { TitleEditor } from '../../editor/title-editor.tsx'
import { ObjectPageBody, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { ProjectIcon } from '../components/project-icon.tsx'
import type { ProjectPatch } from '../fields/project-badges.tsx'
import { ProjectResourcesSection } from '../resources/project-resources-section.tsx'
import { ProjectDescription } from './project-description.tsx'

interface ProjectOverviewBodyProps {
  project: Project
  onUpdate: (change: ProjectPatch) => void
  readOnly?: boolean
}

const markClass = 'grid size-12 flex-none place-items-center rounded-lg border border-surface-border bg-muted'
const titleClass = 'text-title-lg wrap-anywhere'

/** What a project is: its name and the context that its agents are given. */
export function ProjectOverviewBody({ project, onUpdate, readOnly = false }: ProjectOverviewBodyProps) {
  const { t } = useT('projects')
  const mark = <ProjectIcon project={project} size="lg" />
  const rename = (text: string) => {
    const title = text.trim()
    if (title !== '' && title !== project.title) onUpdate({ title })
  }
  return (
    <ObjectPageBody>
      <ObjectPageColumn className="gap-8">
        <div className="flex min-h-12 items-center gap-4">
          {readOnly ? (
            <>
              <div className={markClass}>{mark}</div>
              <h1 className={titleClass}>{project.title}</h1>
            </>
          ) : (
            <>
              <IconButton project={project} onUpdate={onUpdate} />
              <h1 className="min-w-0 flex-1">
                <TitleEditor
                  key={project.id}
                  isRequired
                  defaultValue={project.title}
                  placeholder={t(($) => $.detail.title_placeholder)}
                  className={titleClass}
                  onBlur={rename}
                />
              </h1>
            </>
          )}
        </div>
        <ProjectDescription project={project} readOnly={readOnly} />
        <ProjectResourcesSection projectId={project.id} readOnly={readOnly} />
      </ObjectPageColumn>
    </ObjectPageBody>
  )
}

function IconButton({ project, onUpdate }: Pick<ProjectOverviewBodyProps, 'project' | 'onUpdate'>) {
  const { t } = useT('projects')
  const [isOpen, setOpen] = useState(false)
  const label = t(($) => $.detail.icon_tooltip)
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <TooltipHint label={label}>
        <PopoverTrigger
          aria-label={label}
          className={`${markClass} self-start hover:bg-accent data-popup-open:bg-accent`}
        >
          <ProjectIcon project={project} size="lg" />
        </PopoverTrigger>
      </TooltipHint>
      <PopoverContent align="start" className="w-auto p-0">
        <EmojiPicker
          onSelect={(icon) => {
            onUpdate({ icon })
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}
