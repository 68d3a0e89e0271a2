/*
 * Lays out the first tab of a project's page and swaps the icon and the title between an editable
 * and a plain form. The two editable parts save in different ways: the icon goes through
 * `onUpdate` as a patch, while the title uses the hook for unsaved texts, which also feeds a
 * notice below the field. Description and resources receive `readOnly` and handle it themselves.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { EmojiPicker } from '@quorvel/ui/components/emoji/emoji-picker.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useState } from 'react'
import { TitleEditor } from '../../editor/title-editor.tsx'
import { UnsavedTextNotice } from '../../editor/unsaved-text/unsaved-text-notice.tsx'
import { useTitleEdit } from '../../editor/unsaved-text/use-title-edit.ts'
import { ObjectPageBody, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { ProjectIcon } from '../components/project-icon.tsx'
import type { ProjectPatch } from '../fields/project-badges.tsx'
import { ProjectResourcesSection } from '../resources/project-resources-section.tsx'
import { ProjectDescription } from './project-description.tsx'
import { useProjectText } from './use-project-text.ts'

/**
 * `onUpdate` is used for the icon alone. The title and the description do not pass through it.
 */
interface ProjectOverviewBodyProps {
  project: Project
  onUpdate: (change: ProjectPatch) => void
  readOnly?: boolean
}

/**
 * Shared by the plain and the editable form, so both have the same size and text style.
 */
const markClass = 'grid size-12 flex-none place-items-center rounded-lg border border-surface-border bg-muted'
const titleClass = 'text-title-lg wrap-anywhere'

/** The overview tab of a project: its name, its description, and the resources for its agents. */
export function ProjectOverviewBody({ project, onUpdate, readOnly = false }: ProjectOverviewBodyProps) {
  // Read-only viewers get no editor and no picker at all, instead of disabled ones. The title
  // editor has the project's id as its key, so another project gets a new editor with its own
  // starting text.
  return (
    <ObjectPageBody>
      <ObjectPageColumn className="gap-8">
        <div className="flex min-h-12 items-center gap-4">
          {readOnly ? (
            <>
              <div className={markClass}>
                <ProjectIcon project={project} size="lg" />
              </div>
              <h1 className={titleClass}>{project.title}</h1>
            </>
          ) : (
            <>
              <IconButton project={project} onUpdate={onUpdate} />
              <ProjectTitle key={project.id} project={project} />
            </>
          )}
        </div>
        <ProjectDescription project={project} readOnly={readOnly} />
        <ProjectResourcesSection projectId={project.id} readOnly={readOnly} />
      </ObjectPageColumn>
    </ObjectPageBody>
  )
}

function ProjectTitle({ project }: { project: Project }) {
  const { t } = useT('projects')
  // One object serves both the editor, through its `saves`, and the notice below it, so the two
  // describe the same edit.
  const edited = useProjectText(project, 'title')
  // Turns the saving functions into props for the editor. They are spread last there, so they win
  // over a prop of the same name.
  const callbacks = useTitleEdit(edited.saves, project.title)
  return (
    <div className="flex min-w-0 flex-1 flex-col gap-2">
      <h1>
        <TitleEditor
          isRequired
          defaultValue={project.title}
          placeholder={t(($) => $.detail.title_placeholder)}
          className={titleClass}
          {...callbacks}
        />
      </h1>
      <UnsavedTextNotice edited={edited} />
    </div>
  )
}

function IconButton({ project, onUpdate }: Pick<ProjectOverviewBodyProps, 'project' | 'onUpdate'>) {
  const { t } = useT('projects')
  // The popover is controlled because choosing an icon has to close it from code.
  const [isOpen, setOpen] = useState(false)
  // Used twice: as the visible hint, and as the accessible name of a button that contains only an
  // icon.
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
            // The patch holds the icon alone, so other fields are not sent along. The popover
            // closes right away, without waiting for the change to be saved.
            onUpdate({ icon })
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}
