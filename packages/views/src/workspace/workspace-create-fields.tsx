/*
 * Shows the inputs for name, address and issue prefix of a new workspace, without a form element
 * or a request of its own. The values and the rules between them live in the `fields` object that
 * the parent passes in. Typing or taking a random name changes that object, and Enter in an input
 * calls the parent's `onSubmit`.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { workspaceUrlHost } from '@quorvel/core/workspace/workspace-url-host.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Field, FieldDescription, FieldError, FieldGroup, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { InputGroup, InputGroupAddon, InputGroupInput } from '@quorvel/ui/components/input-group.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { Dices } from 'lucide-react'
import { useId, type KeyboardEvent } from 'react'
import { IssuePrefixInput } from './issue-prefix-input.tsx'
import type { WorkspaceFields } from './use-workspace-fields.ts'

/**
 * The same limit as in `normalizePrefix`, so change both together. This one stops the typing, and
 * the other cuts the text.
 */
const LONGEST_PREFIX = 10

interface WorkspaceCreateFieldsProps {
  /**
   * Held by the parent, which needs the same values to send them.
   */
  fields: WorkspaceFields
  isCreating: boolean
  onSubmit: () => void
}

export function WorkspaceCreateFields({ fields, isCreating, onSubmit }: WorkspaceCreateFieldsProps) {
  const { t } = useT('onboarding')
  const id = useId()
  const host = workspaceUrlHost(useConfigStore((state) => state.daemonAppUrl))
  // Shared by all three inputs. Read-only inputs, unlike disabled ones, keep the focus while the
  // workspace is being created.
  const plain = {
    autoComplete: 'off',
    readOnly: isCreating,
    // Calls `onSubmit` even when the fields are incomplete or a request is running, so the parent
    // has to check both.
    onKeyDown: (event: KeyboardEvent) => {
      // While an input method is composing, for example Japanese text, Enter accepts the
      // suggestion and must not submit.
      if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
      // Keeps a form around these fields from being submitted by the same key press.
      event.preventDefault()
      onSubmit()
    },
  }
  // The prefix input shows `prefixText`, which may be empty, while the example shows `prefix`,
  // which falls back to the derived one. After clearing LFS, the input shows LFS as its
  // placeholder and the example still reads LFS-123.
  return (
    <FieldGroup>
      <Field>
        <FieldLabel htmlFor={`${id}-name`}>{t(($) => $.step_workspace.name_label)}</FieldLabel>
        <div className="flex gap-2">
          <Input
            {...plain}
            ref={focusOnMount}
            id={`${id}-name`}
            maxLength={100}
            placeholder={t(($) => $.step_workspace.name_placeholder)}
            value={fields.name}
            onValueChange={fields.setName}
          />
          <Button variant="outline" disabled={isCreating} onClick={fields.takeRandomName}>
            <Dices />
            {t(($) => $.step_workspace.random_name)}
          </Button>
        </div>
      </Field>
      <Field invalid={fields.slugError !== undefined}>
        <FieldLabel htmlFor={`${id}-slug`}>{t(($) => $.step_workspace.url_label)}</FieldLabel>
        <InputGroup>
          <InputGroupAddon className="max-w-1/2 truncate pr-0 font-mono select-none">{host}/</InputGroupAddon>
          <InputGroupInput
            {...plain}
            id={`${id}-slug`}
            className="pl-0 font-mono"
            spellCheck={false}
            aria-invalid={fields.slugError !== undefined}
            aria-describedby={fields.slugError && `${id}-fault`}
            placeholder={t(($) => $.step_workspace.slug_placeholder)}
            value={fields.slug}
            onValueChange={fields.setSlug}
          />
        </InputGroup>
        <FieldError id={`${id}-fault`}>{fields.slugError}</FieldError>
      </Field>
      <Field>
        <FieldLabel htmlFor={`${id}-prefix`}>{t(($) => $.step_workspace.issue_prefix_label)}</FieldLabel>
        <IssuePrefixInput
          {...plain}
          id={`${id}-prefix`}
          maxLength={LONGEST_PREFIX}
          aria-describedby={`${id}-example`}
          placeholder={fields.derivedPrefix}
          value={fields.prefixText}
          onValueChange={fields.setPrefix}
        />
        <FieldDescription id={`${id}-example`}>
          {fields.prefix ? (
            <>
              {t(($) => $.step_workspace.issue_prefix_prefix)}
              <span className="font-mono text-foreground">{fields.prefix}-123</span>
              {t(($) => $.step_workspace.issue_prefix_suffix)}
            </>
          ) : (
            t(($) => $.step_workspace.issue_prefix_pending)
          )}
        </FieldDescription>
      </Field>
    </FieldGroup>
  )
}
