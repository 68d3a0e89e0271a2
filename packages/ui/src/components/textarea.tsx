import { Field } from '@base-ui/react/field'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { fieldEdge, fieldFocus } from '../lib/field-styles.ts'

/** A text field with several lines that grows with its content. Its minimum height is `rows` lines. */
export function Textarea({ className, disabled, rows, style, ...props }: ComponentProps<'textarea'>) {
  return (
    <Field.Control
      disabled={disabled}
      render={
        <textarea
          data-slot="textarea"
          className={cn(
            fieldEdge,
            fieldFocus,
            'field-sizing-content block min-h-16 w-full resize-none px-[9px] py-[5px] text-body',
            className,
          )}
          rows={rows}
          // Browsers ignore `rows` if a field grows with its content, so the minimum height is set here. The 12 pixels
          // are the field's padding and border.
          style={{ ...(rows && { minHeight: `calc(${rows}lh + 12px)` }), ...style }}
          {...props}
        />
      }
    />
  )
}
