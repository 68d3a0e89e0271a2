/*
 * Draws the header with title and actions, and below it either the preview or the source. In the
 * editor, the node view supplies the current view and the editable code; elsewhere the block keeps
 * the view itself and shows static code. The preview stays mounted in both views and is only
 * hidden, so it doesn't start anew after each switch. Its height decides whether it is cut off:
 * the preview reports it, or it is measured here. An error hides the preview's body and puts the
 * error panel in its place.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@quorvel/ui/components/tabs.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { AppWindow, Maximize2, RotateCw, Workflow, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { CodeBlockStatic } from '../code/code-block-static.tsx'
import { CollapsibleBody, DYNAMIC_BLOCK_COLLAPSE_AT_PX, SelfCollapsingBody, useIsTooHigh } from './collapsible-body.tsx'
import { DynamicBlockErrorPanel } from './dynamic-block-error-panel.tsx'
import type { DynamicBlockKind, DynamicBlockProps, DynamicBlockViewName } from './dynamic-block-props.ts'
import { DynamicBlockTitleInput } from './dynamic-block-title-input.tsx'

/**
 * The label is shown instead of a missing title, and as a badge beside an existing one. The
 * language is the one given to the static code view.
 */
const kinds: Record<DynamicBlockKind, { label: string; icon: LucideIcon; language: string | undefined }> = {
  html: { label: 'HTML', icon: AppWindow, language: 'xml' },
  mermaid: { label: 'Mermaid', icon: Workflow, language: undefined },
}

/** The frame around a preview, with a switch to its code. Used for reading and in the editor. */
export function DynamicBlock({
  kind,
  title: givenTitle,
  source,
  error,
  onFullscreen,
  onReload,
  fullscreen = false,
  fullscreenButtonRef,
  preview,
  bodyHeight,
  editing,
  className,
}: DynamicBlockProps) {
  const { t } = useT('editor')
  const { copied, copy } = useCopyFeedback()
  // Only used for reading. With `editing`, both the view and its setter come from outside and this
  // state is ignored.
  const [ownView, setOwnView] = useState<DynamicBlockViewName>('preview')
  const view = editing?.view ?? ownView
  const setView = editing?.onViewChange ?? setOwnView
  // Belongs to the mounted block, so switching views or getting an error doesn't collapse an
  // expanded preview again.
  const [expanded, setExpanded] = useState(false)
  // Called even if the preview reports its height, because hooks must run in the same order on
  // every render. The ref isn't attached in that case.
  const [isMeasuredTooHigh, measureRef] = useIsTooHigh()
  // A reported height takes precedence over the measured one. With the limit of 480 px, a preview
  // of 480 px is shown completely and one of 481 px is cut off.
  const isTooHigh = bodyHeight === undefined ? isMeasuredTooHigh : bodyHeight > DYNAMIC_BLOCK_COLLAPSE_AT_PX
  // Also passed to the preview, so that it can limit its own height to the visible part.
  const collapsed = isTooHigh && !expanded

  const { label, icon: Icon, language } = kinds[kind]
  // A title of only spaces becomes undefined, so that the label replaces it and the badge is left
  // out. An empty string would pass the `??` below and leave the header blank.
  const title = givenTitle?.trim() || undefined
  const isPreview = view === 'preview'
  // Keeps the actions visible without hovering: in the source view, as long as the copy button
  // shows its feedback, and while the block is selected. Otherwise, devices with a pointer that
  // can hover show them only on hover or focus.
  const hasActions = !isPreview || copied || editing?.selected
  // In full screen the body stays visible despite an error, because the preview is rendered inside
  // it and would be hidden too.
  const isBodyHidden = error !== undefined && !fullscreen
  // Keeps the header and the preview out of the editable text, so that only the source can be
  // edited in the editor. React warns about `contentEditable` on elements with children unless
  // told otherwise. Outside the editor this is undefined, and spreading it adds nothing.
  const readOnlyParts = editing && { contentEditable: false, suppressContentEditableWarning: true }

  // The source in the editor is hidden with an attribute instead of being a tab's content, so it
  // stays mounted while the preview is shown.
  return (
    <Tabs
      value={view}
      onValueChange={(next: DynamicBlockViewName) => setView(next)}
      data-dynamic-block={kind}
      data-dynamic-block-view={editing && view}
      className={cn(
        // Not italic, because the block can be in a quote.
        'group/block gap-0 overflow-hidden rounded-lg border border-surface-border bg-surface not-italic',
        '[&_pre]:rounded-none [&_pre]:border-0',
        error && isPreview && 'border-destructive/50',
        editing?.selected && 'outline-2 -outline-offset-1 outline-brand',
        className,
      )}
    >
      <div {...readOnlyParts} className="flex h-10 items-center gap-2 border-b border-surface-border pr-1.5 pl-3">
        <Icon size={16} className="flex-none text-muted-foreground" />
        {editing?.onTitleChange ? (
          <DynamicBlockTitleInput title={title} kindLabel={label} onChange={editing.onTitleChange} />
        ) : (
          <span className={cn('truncate text-label font-medium', !title && 'text-muted-foreground')}>
            {title ?? label}
          </span>
        )}
        {title && <Badge variant="secondary">{label}</Badge>}
        <div
          data-dynamic-block-actions
          className={cn(
            'ml-auto flex flex-none items-center gap-0.5 transition-opacity duration-150',
            !hasActions &&
              'group-focus-within/block:opacity-100 group-hover/block:opacity-100 [@media(hover:hover)]:opacity-0',
          )}
        >
          <TabsList aria-label={t(($) => $.dynamic_block.view)} className="mr-1 rounded-button-sm">
            {(['preview', 'source'] as const).map((name) => (
              <TabsTrigger key={name} value={name} className="h-5 rounded-xs px-2 text-caption">
                {name === 'preview' ? t(($) => $.dynamic_block.preview) : t(($) => $.dynamic_block.source)}
              </TabsTrigger>
            ))}
          </TabsList>
          {onReload && (
            <IconButton label={t(($) => $.attachment.reload)} disabled={!isPreview} onClick={onReload}>
              <RotateCw size={16} />
            </IconButton>
          )}
          {onFullscreen && (
            <IconButton ref={fullscreenButtonRef} label={t(($) => $.code_block.fullscreen)} onClick={onFullscreen}>
              <Maximize2 size={16} />
            </IconButton>
          )}
          <IconButton label={t(($) => $.dynamic_block.copy_source)} onClick={() => void copy(source)}>
            <CopyCheckIcon copied={copied} />
          </IconButton>
        </div>
      </div>
      <div {...readOnlyParts} hidden={!isPreview && !fullscreen} inert={!isPreview && !fullscreen}>
        {error && isPreview && (
          <DynamicBlockErrorPanel kind={kind} error={error} onViewSource={() => setView('source')} />
        )}
        <div hidden={isBodyHidden}>
          <CollapsibleBody
            collapsed={collapsed}
            onExpand={() => setExpanded(true)}
            measureRef={bodyHeight === undefined ? measureRef : undefined}
          >
            {preview({ active: isPreview && !error, collapsed })}
          </CollapsibleBody>
        </div>
      </div>
      {editing ? (
        <div data-dynamic-block-source hidden={isPreview}>
          {editing.source}
        </div>
      ) : (
        <TabsContent value="source">
          <SelfCollapsingBody>
            <CodeBlockStatic language={language} body={source} />
          </SelfCollapsingBody>
        </TabsContent>
      )}
    </Tabs>
  )
}
