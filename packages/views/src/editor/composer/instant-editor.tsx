import { cn } from '@quorvel/core/lib/cn.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useState, type Ref } from 'react'
import { flushSync } from 'react-dom'
import { handleSendKey } from '../../modals/send-key.ts'
import type { ContentEditorHandle } from '../content-editor-handle.ts'
import type { ContentEditorProps } from '../content-editor-props.ts'
import { PASTE_AS_FILE_THRESHOLD } from '../extensions/upload/pasted-text.ts'
import type { useLazyEditor } from './use-lazy-editor.ts'

const ContentEditor = lazyComponent<ContentEditorProps & { ref?: Ref<ContentEditorHandle> }>(async () => ({
  default: (await import('../content-editor.tsx')).ContentEditor,
}))

interface InstantEditorProps extends Omit<
  ContentEditorProps,
  'onReady' | 'debounceMs' | 'flushPendingOnUnmount' | 'keepsEndSpace' | 'pasteAsFileThreshold'
> {
  ref: Ref<ContentEditorHandle>
  lazy: ReturnType<typeof useLazyEditor>
  value: string
  onUpdate: (markdown: string) => void
  onSubmit: () => void
}

/**
 * A content editor that takes text at once: it is a plain text field until the editor's code has loaded and the editor is
 * ready. `onUpdate` must store the text, because the editor then continues with `value`.
 */
export function InstantEditor({ ref, lazy, ...editor }: InstantEditorProps) {
  const { value, placeholder, ariaLabel, className, onUpdate, onSubmit } = editor
  const [isFieldFocused, setFieldFocused] = useState(false)
  return (
    <>
      {/* Stays mounted until the editor has the focus. Keys pressed in between would be lost otherwise. */}
      {(!lazy.ready || isFieldFocused) && (
        <textarea
          ref={lazy.fieldRef}
          rows={1}
          aria-label={ariaLabel}
          placeholder={placeholder}
          value={value}
          onChange={({ currentTarget }) => {
            flushSync(() => onUpdate(currentTarget.value))
            // A key press can still end up here after the editor has become ready. Put the editor's caret after its text.
            if (lazy.ready) lazy.activate(TEXT_END)
          }}
          onKeyDown={(event) => handleSendKey(event, onSubmit)}
          onFocus={() => {
            setFieldFocused(true)
            lazy.activate(TEXT_END)
          }}
          onBlur={({ currentTarget }) => {
            setFieldFocused(false)
            // If the whole window loses the focus, the field stays the active element.
            if (document.activeElement !== currentTarget) lazy.leave()
          }}
          className={cn(
            'written-content block field-sizing-content w-full resize-none bg-transparent outline-none placeholder:text-faint-foreground',
            className,
            lazy.ready && 'absolute inset-0 opacity-0',
          )}
        />
      )}
      {lazy.active && (
        <div hidden={!lazy.ready}>
          <ContentEditor
            ref={ref}
            {...editor}
            debounceMs={100}
            flushPendingOnUnmount
            keepsEndSpace
            pasteAsFileThreshold={PASTE_AS_FILE_THRESHOLD}
            onReady={lazy.onReady}
          />
        </div>
      )}
    </>
  )
}

const TEXT_END = { x: 0, y: 0, anchor: { block: Infinity, offset: 0, bias: 0 } }
