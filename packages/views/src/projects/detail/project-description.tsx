import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { Bot, TriangleAlert } from 'lucide-react'
import { useEffect, useEffectEvent, useRef } from 'react'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { ObjectSection } from '../../layout/object-page/object-section.tsx'
import { ReadonlyContent } from '../../rich-content/readonly-content.tsx'
import { useDescriptionSaves } from './use-description-saves.ts'

const SAVE_DELAY_MS = 1500

interface ProjectDescriptionProps {
  project: Project
  readOnly: boolean
}

/** What a project is about. Agents are given it with each of the project's issues. */
export function ProjectDescription({ project, readOnly }: ProjectDescriptionProps) {
  const { t } = useT('projects')
  if (readOnly && !project.description?.trim()) return null
  const title = t(($) => $.detail.section_description)
  if (readOnly)
    return (
      <ObjectSection title={title} collapsible>
        <ReadonlyContent content={project.description ?? ''} />
      </ObjectSection>
    )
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
  const editor = useRef<ContentEditorHandle>(null)
  const { unsaved, isFailed, save, retry, discard } = useDescriptionSaves(project)
  const stored = project.description ?? ''
  const keepLastWords = useEffectEvent(() => {
    const text = editor.current?.flushPendingUpdate()
    if (typeof text === 'string') save(text, stored)
  })
  useEffect(() => {
    const flush = () => keepLastWords()
    // Before the drafts are written, which happens on the way out as well.
    window.addEventListener('pagehide', flush, true)
    return () => window.removeEventListener('pagehide', flush, true)
  }, [])
  return (
    <>
      <ContentEditor
        ref={editor}
        value={unsaved ?? stored}
        placeholder={t(($) => $.detail.description_placeholder)}
        ariaLabel={t(($) => $.detail.section_description)}
        className="min-h-12"
        debounceMs={SAVE_DELAY_MS}
        onUpdate={save}
        flushPendingOnUnmount
      />
      {isFailed && unsaved !== null && (
        <Notice
          tone="warning"
          icon={<TriangleAlert />}
          className="mt-2"
          action={
            <>
              <Button
                variant="ghost"
                size="sm"
                onClick={() => {
                  discard()
                  editor.current?.adoptContent(stored)
                }}
              >
                {t(($) => $.detail.discard_text)}
              </Button>
              <Button variant="outline" size="sm" onClick={retry}>
                {t(($) => $.page.retry)}
              </Button>
            </>
          }
        >
          {t(($) => $.detail.text_not_saved)}
        </Notice>
      )}
    </>
  )
}
