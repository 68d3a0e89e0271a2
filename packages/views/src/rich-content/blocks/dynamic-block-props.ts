import type { ReactNode, Ref } from 'react'

/** The languages of fenced code that is shown as a preview. */
export type DynamicBlockKind = 'html' | 'mermaid'

export type DynamicBlockViewName = 'preview' | 'source'

export interface DynamicBlockError {
  message: string
  /** Line number starting at 1. Undefined or 0 if unknown. */
  line?: number | undefined
}

/** Only set in the editor, whose node view then controls which view is shown. */
export interface DynamicBlockEditing {
  /** The editable code of the block. */
  source: ReactNode
  view: DynamicBlockViewName
  onViewChange: (view: DynamicBlockViewName) => void
  /** Called when the user changes the title. Undefined in a read-only editor. */
  onTitleChange?: ((title: string) => void) | undefined
  /** Whether the whole block is selected in the editor. */
  selected: boolean
}

export interface DynamicBlockProps {
  kind: DynamicBlockKind
  title?: string | undefined
  /** The text for the copy button and the source view. */
  source: string
  error?: DynamicBlockError | undefined
  /** If set, shows the full-screen button. */
  onFullscreen?: (() => void) | undefined
  /** If set, shows the reload button. */
  onReload?: (() => void) | undefined
  fullscreen?: boolean
  /** Lets a full-screen viewer restore the focus when it closes. */
  fullscreenButtonRef?: Ref<HTMLButtonElement>
  /** Always mounted. `active` is true while the preview is selected and has no error. */
  preview: (state: { active: boolean; collapsed: boolean }) => ReactNode
  /** The preview's height in pixels, if it reports one itself. Otherwise it is measured. */
  bodyHeight?: number | undefined
  editing?: DynamicBlockEditing | undefined
  className?: string
}
