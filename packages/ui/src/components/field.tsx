/*
 * Provides the building blocks of a form: a group, a field, and the field's label, description and
 * errors. They work together through CSS and not through React context. The group is a size
 * container that responsive fields measure, so outside a group such a field stays vertical. The
 * field publishes its orientation and validity as data attributes, which style the label and the
 * description inside it.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { CircleAlert } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Label } from './label.tsx'

/** A vertical list of fields. Fields with `orientation="responsive"` adapt to its width. */
export const FieldGroup = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="field-group"
    className={cn(
      'group/field-group @container/field-group flex w-full flex-col gap-5 data-[slot=checkbox-group]:gap-3',
      '[&>[data-slot=field-group]]:gap-4',
      className,
    )}
    {...props}
  />
)

export interface FieldProps extends ComponentProps<'div'> {
  /** "responsive" places the label beside the control if the group is wide enough. */
  orientation?: 'vertical' | 'horizontal' | 'responsive'
  /**
   * Colours the field and its description, but neither marks the control itself as invalid nor
   * shows a message. False is turned into undefined because the styles test whether the attribute
   * exists, and `data-invalid="false"` would match too.
   */
  invalid?: boolean
}

/** A form control with its label, description and errors. */
export const Field = ({ orientation = 'vertical', invalid, className, ...props }: FieldProps) => (
  <div
    role="group"
    data-slot="field"
    data-orientation={orientation}
    data-invalid={invalid || undefined}
    className={cn(
      'group/field flex w-full flex-col gap-1.5 data-invalid:text-destructive',
      'data-[orientation=horizontal]:flex-row data-[orientation=horizontal]:items-center data-[orientation=horizontal]:gap-3',
      'data-[orientation=horizontal]:[&>[data-slot=field-label]]:flex-auto',
      '@md/field-group:data-[orientation=responsive]:flex-row @md/field-group:data-[orientation=responsive]:items-center',
      '@md/field-group:data-[orientation=responsive]:gap-3',
      '@md/field-group:data-[orientation=responsive]:[&>[data-slot=field-label]]:flex-auto',
      className,
    )}
    {...props}
  />
)

/**
 * The field's horizontal layouts find the label by this `data-slot` and let it take the free
 * width.
 */
export const FieldLabel = ({ className, ...props }: ComponentProps<'label'>) => (
  <Label data-slot="field-label" className={cn('w-fit', className)} {...props} />
)

export const FieldDescription = ({ className, ...props }: ComponentProps<'p'>) => (
  <p
    data-slot="field-description"
    className={cn(
      'text-caption text-muted-foreground group-data-invalid/field:text-destructive',
      '[&_a]:underline [&_a]:underline-offset-3',
      className,
    )}
    {...props}
  />
)

export interface FieldErrorProps extends ComponentProps<'div'> {
  /**
   * Entries may be undefined or have no message; they are skipped.
   */
  errors?: readonly ({ message?: string } | undefined)[]
}

/** Shows the children, or the messages of `errors` without duplicates. Renders nothing if there are none. */
export function FieldError({ errors = [], className, children, ...props }: FieldErrorProps) {
  // An empty array disappears in `flatMap`, which removes entries without a message. For
  // "Required", undefined and "Required", one message remains and is shown as plain text; a second
  // different one would make it a list. Being unique, the messages can also serve as keys.
  const messages = [...new Set(errors.flatMap((error) => error?.message || []))]
  const content =
    children ||
    (messages.length > 1 ? (
      <ul className="ml-4 list-disc">
        {messages.map((message) => (
          <li key={message}>{message}</li>
        ))}
      </ul>
    ) : (
      messages[0]
    ))
  // Without this, an icon with no text would appear and be an empty alert.
  if (!content) return null
  return (
    <div
      role="alert"
      data-slot="field-error"
      className={cn('flex items-start gap-1.5 text-caption text-destructive', className)}
      {...props}
    >
      <CircleAlert size={14} className="mt-px" />
      <div className="min-w-0 wrap-anywhere">{content}</div>
    </div>
  )
}
