/*
 * Lets a user with permission replace the workspace's slug in two steps, and shows the saved slug
 * as plain text to others. Typing changes a draft, and the lower-case form of that draft is what
 * gets compared, checked, shown in the question and sent. Submitting the form only opens the
 * confirmation; the request starts there and runs through the draft's own save.
 */
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isReservedSlug } from '@quorvel/core/paths/reserved-slugs.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { updateWorkspace } from '@quorvel/core/workspace/update-workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useState, type FormEvent } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { WORKSPACE_SLUG_REGEX } from '../../workspace/slug.ts'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { ReadOnlyText } from './read-only-text.tsx'

interface SlugSectionProps {
  workspace: Workspace
  canEdit: boolean
}

/** The workspace's slug, which is part of every URL. Changing it breaks existing links, so the user has to confirm it. */
export function SlugSection({ workspace, canEdit }: SlugSectionProps) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  const { id, slug: saved } = workspace
  const { draft, edit, save } = useMergedDraft(saved)
  const [isAsked, setAsked] = useState(false)
  // The field contains the draft as it was typed, because the caret moves to the end when a value changes by itself.
  const slug = draft.toLowerCase()
  // Compares the lower-case form, so typing "FEN" over a saved "fen" counts as no change and
  // brings up no buttons.
  const isChanged = slug !== saved
  // Returns the message for a slug that can't be used. An empty field gets no message, but the
  // submit button is still disabled for it. The saved slug isn't checked, so an existing one that
  // breaks today's rules shows no error until it is edited.
  const fault = () => {
    if (!isChanged || slug === '') return undefined
    if (!WORKSPACE_SLUG_REGEX.test(slug)) return t(($) => $.workspace.slug_format_error)
    return isReservedSlug(slug) ? t(($) => $.workspace.slug_reserved_error) : undefined
  }
  const error = fault()

  const ask = (event: FormEvent) => {
    event.preventDefault()
    // Repeats the button's conditions because Enter can submit the form without it: while nothing
    // has changed, no submit button is rendered, and browsers still submit a form with a single
    // text field.
    if (isChanged && slug !== '' && !error) setAsked(true)
  }

  return (
    <SettingsSection
      anchor="slug"
      title={t(($) => $.workspace.slug_label)}
      description={t(($) => $.workspace.slug_hint)}
    >
      <div className="mt-2">
        {canEdit ? (
          <form onSubmit={ask} className="flex gap-2" {...(!isChanged && KEEPS_TEXT)}>
            <Input
              className="max-w-80 font-mono lowercase"
              aria-label={t(($) => $.workspace.slug_label)}
              aria-invalid={error !== undefined || undefined}
              autoComplete="off"
              spellCheck={false}
              value={draft}
              onValueChange={(next) => edit(() => next)}
            />
            {isChanged && (
              <>
                <Button type="submit" variant="outline" disabled={slug === '' || error !== undefined}>
                  {t(($) => $.workspace.slug_change)}
                </Button>
                <Button variant="ghost" onClick={() => edit(() => saved)}>
                  {t(($) => $.workspace.slug_cancel)}
                </Button>
              </>
            )}
          </form>
        ) : (
          <ReadOnlyText text={saved} />
        )}
        {error && <FieldError className="mt-1.5">{error}</FieldError>}
      </div>
      <Confirm
        open={isAsked}
        onOpenChange={setAsked}
        title={t(($) => $.workspace.slug_confirm_title, { slug })}
        description={t(($) => $.workspace.slug_confirm_description)}
        cancelLabel={t(($) => $.workspace.slug_cancel)}
        confirmLabel={t(($) => $.workspace.slug_change)}
        failure={t(($) => $.workspace.toast_save_failed)}
        onConfirm={async () => {
          // Sends the lower-case slug, not the draft, so "ABfen" is stored as "abfen". The toast
          // waits for the save, so a rejected save skips it.
          await save(() => updateWorkspace(cache, id, { slug }))
          toast.success(t(($) => $.workspace.toast_slug_changed))
        }}
      />
    </SettingsSection>
  )
}
