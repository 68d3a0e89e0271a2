/*
 * Shows a project's description, as rendered text to those who can only read it and otherwise in
 * an editor that saves by itself. Changes flow from the editor into the saves of useProjectText,
 * which also supplies text that hasn't been saved yet. The notice below the editor works on that
 * same state and can put the stored text back into the editor.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { Bot } from 'lucide-react'
import { useRef } from 'react'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { UnsavedTextNotice } from '../../editor/unsaved-text/unsaved-text-notice.tsx'
import { ObjectSection } from '../../layout/object-page/object-section.tsx'
import { ReadonlyContent } from '../../rich-content/readonly-content.tsx'
import { useProjectText } from './use-project-text.ts'

/**
 * The editor's debounce time. Each update it reports is added as a save, so a shorter delay leads
 * to more saves.
 */
const SAVE_DELAY_MS = 1500

interface ProjectDescriptionProps {
  project: Project
  readOnly: boolean
}

/** The description of a project. Agents receive it with each issue of the project. */
export function ProjectDescription({ project, readOnly }: ProjectDescriptionProps) {
  const { t } = useT('projects')
  // A blank description hides the section from readers only. Those who can edit still get it, as
  // they need the empty editor to write one.
  if (readOnly && !project.description?.trim()) return null
  const title = t(($) => $.detail.section_description)
  if (readOnly)
    return (
      <ObjectSection title={title} collapsible>
        <ReadonlyContent content={project.description ?? ''} />
      </ObjectSection>
    )
  // The key gives each project an editor of its own. Without it, the text of one project would
  // remain in the editor after a switch to another.
  return (
    <ObjectSection
      title={title}
      collapsible
      count={
        <DeferredTooltip
          content={t(($) => $.detail.description_hint)}
          trigger={
            <span className="flex items-center gap-1 text-faint-foreground">
              <Bot size={14} aria-hidden />
              {t(($) => $.detail.agent_context_badge)}
            </span>
          }
        />
      }
    >
      <DescriptionEditor key={project.id} project={project} />
    </ObjectSection>
  )
}

function DescriptionEditor({ project }: { project: Project }) {
  const { t } = useT('projects')
  // A new value doesn't reach an editor that is already mounted, so taking over the stored text
  // has to go through this handle.
  const editor = useRef<ContentEditorHandle>(null)
  const edited = useProjectText(project, 'description')
  const stored = project.description ?? ''
  // The editor reads its initial value only on mount, so wait until the text has loaded.
  if (!edited.isReady) return <div className="min-h-12" />
  // Unsaved text takes precedence over the stored one as the initial value. Changes still waiting
  // for the delay are reported on unmount, so text typed just before leaving isn't dropped.
  return (
    <div {...KEEPS_TEXT}>
      <ContentEditor
        ref={editor}
        value={edited.unsaved ?? stored}
        placeholder={t(($) => $.detail.description_placeholder)}
        ariaLabel={t(($) => $.detail.section_description)}
        className="min-h-12"
        debounceMs={SAVE_DELAY_MS}
        onUpdate={(text, base) => edited.saves.add({ text, base })}
        flushPendingOnUnmount
      />
      <div className="mt-2 flex flex-col gap-2 empty:hidden">
        <UnsavedTextNotice
          edited={edited}
          savedText={stored}
          onTakeTheirs={() => editor.current?.adoptContent(stored)}
        />
      </div>
    </div>
  )
}
