import type { ReactNode, Ref } from 'react'

/** Fenced code that is shown as what it makes: a small page or a diagram. */
export type DynamicBlockKind = 'html' | 'mermaid'

export type DynamicBlockViewName = 'preview' | 'source'

export interface DynamicBlockError {
  message: string
  /** Counted from 1. Absent or 0: unknown. */
  line?: number | undefined
}

/** Given by the editor's node view only, which then owns the choice of the view. */
export interface DynamicBlockEditing {
  /** The editable source. */
  source: ReactNode
  view: DynamicBlockViewName
  onViewChange: (view: DynamicBlockViewName) => void
  /** Absent in an editor that is read-only. */
  onTitleChange?: ((title: string) => void) | undefined
  /** Whether the editor's selection selects this block as a node. */
  selected: boolean
}

export interface DynamicBlockProps {
  kind: DynamicBlockKind
  title?: string | undefined
  /** What is copied, and shown in the source view. */
  source: string
  error?: DynamicBlockError | undefined
  /** Shows the full-screen button. */
  onFullscreen?: (() => void) | undefined
  /** Shows the reload button. */
  onReload?: (() => void) | undefined
  fullscreen?: boolean
  /** So that a full-screen viewer can give the focus back. */
  fullscreenButtonRef?: Ref<HTMLButtonElement>
  /** Stays mounted whatever the view. `active` is true while the preview is chosen and has no error. */
  preview: (state: { active: boolean; collapsed: boolean }) => ReactNode
  /** The preview's height in pixels, if it reports it itself. Otherwise the frame measures it. */
  bodyHeight?: number | undefined
  editing?: DynamicBlockEditing | undefined
  className?: string
}
