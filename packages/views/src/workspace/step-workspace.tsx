/*
 * Shows the onboarding step in which a person creates a workspace or opens the one they have.
 * `useWorkspaceFields` holds what was typed and works out address, prefix and address error anew
 * on each render. `CreateWorkspaceForm` shows these values through `Field` and sends them to the
 * server. When the server reports a conflict, the refused address goes back into the field state,
 * which turns it into an error below the address.
 */
import { useLogout } from '@quorvel/core/auth/use-logout.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isReservedSlug } from '@quorvel/core/paths/reserved-slugs.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { isWorkspaceSlugConflict, useCreateWorkspace } from '@quorvel/core/workspace/workspace-mutations.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { useEffect, useId, useState, type FormEvent, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { issuePrefix, nameToWorkspaceSlug, normalizePrefix, WORKSPACE_SLUG_REGEX } from './slug.ts'

interface StepWorkspaceProps {
  /** One that the person has already. */
  existing?: Workspace | undefined
  /**
   * Also called with `existing` when the person opens that one, so it doesn't prove that a
   * workspace was just made.
   */
  onCreated: (workspace: Workspace) => void
  /** Told while the server creates one: nothing may lead away meanwhile. */
  onBusyChange?: (busy: boolean) => void
}

/** Makes a workspace from a name. Address and prefix follow the name until the person writes their own. */
// placeholder: existing and new workspace as a choice of cards, and random names
export function StepWorkspace({ existing, ...props }: StepWorkspaceProps) {
  const { t } = useT('onboarding')
  const signOut = useLogout()
  const isDisabled = useConfigStore((state) => state.workspaceCreationDisabled)
  const openExisting = existing && (
    <Button variant="outline" size="lg" className="mt-3" onClick={() => props.onCreated(existing)}>
      {t(($) => $.step_workspace.cta_open, { name: existing.name })}
    </Button>
  )
  // The configuration can forbid new workspaces. The form is then absent, and what remains is
  // opening the existing workspace or, without one, signing out.
  if (!isDisabled)
    return (
      <>
        <StepHeading title={t(($) => $.step_workspace.headline_first)}>
          {t(($) => $.step_workspace.lede_first)}
        </StepHeading>
        <CreateWorkspaceForm {...props} />
        {openExisting}
      </>
    )
  return (
    <>
      <StepHeading title={t(($) => $.step_workspace.creation_disabled_headline)}>
        {t(($) => $.step_workspace.creation_disabled_lede)}
      </StepHeading>
      {openExisting ?? (
        <Button variant="outline" size="lg" onClick={signOut}>
          {t(($) => $.step_workspace.creation_disabled_logout)}
        </Button>
      )}
    </>
  )
}

/**
 * The heading is a polite live region, so a screen reader can announce a change of its text
 * without interrupting.
 */
const StepHeading = ({ title, children }: { title: string; children: ReactNode }) => (
  <header className="mb-8" aria-live="polite">
    <h1 className="text-display-sm text-balance">{title}</h1>
    <p className="mt-2 text-body text-muted-foreground">{children}</p>
  </header>
)

/**
 * Keeps only what the person typed and the last refused address. The rest is derived while
 * rendering, so it can't fall behind: "Larkfield Field Service" gives `larkfield-field-service`,
 * and that gives LFS.
 */
function useWorkspaceFields() {
  const { t } = useT('onboarding')
  const [name, setName] = useState('')
  /** Nothing: it still follows. */
  const [ownSlug, setOwnSlug] = useState<string>()
  // Empty means that the prefix still follows the address. Unlike `ownSlug`, it needs no
  // undefined, because an empty prefix is never the person's choice.
  const [ownPrefix, setOwnPrefix] = useState('')
  // Kept as the address itself and not as a flag, so the error goes when the address changes and
  // returns if the same one is entered again.
  const [takenSlug, setTakenSlug] = useState<string>()

  // With `??`, an emptied address field stays empty and no longer follows the name. `||` would
  // fill it again as soon as the person deleted the last character.
  const slug = ownSlug ?? nameToWorkspaceSlug(name)
  const slugFault = () => {
    // An empty address shows no error, since nobody has done anything wrong yet. `isComplete`
    // still keeps the form from being sent.
    if (slug === '') return undefined
    if (!WORKSPACE_SLUG_REGEX.test(slug)) return t(($) => $.step_workspace.slug_format_error)
    if (isReservedSlug(slug)) return t(($) => $.step_workspace.slug_reserved_error)
    return slug === takenSlug ? t(($) => $.step_workspace.slug_taken_error) : undefined
  }
  // Derived from the address and not from the name, so an address that the person wrote also
  // changes the suggested prefix.
  const derivedPrefix = issuePrefix(slug)
  const prefix = ownPrefix || derivedPrefix
  const slugError = slugFault()
  return {
    name,
    setName,
    slug,
    setSlug: setOwnSlug,
    slugError,
    setTakenSlug,
    ownPrefix,
    derivedPrefix,
    prefix,
    // The state only ever holds a normalised prefix: `1a-b` becomes AB. Text of digits alone
    // becomes empty, and the derived prefix applies again.
    setPrefix: (text: string) => setOwnPrefix(normalizePrefix(text)),
    isComplete: name.trim() !== '' && slug !== '' && slugError === undefined,
  }
}

function CreateWorkspaceForm({ onCreated, onBusyChange }: StepWorkspaceProps) {
  const { t } = useT('onboarding')
  const failureText = useFailureText()
  const fields = useWorkspaceFields()
  const { mutate, isPending } = useCreateWorkspace()
  useEffect(() => {
    onBusyChange?.(isPending)
    // Also runs when the form goes away during a request, so the parent isn't left busy. It runs
    // before each repeat of the effect too, so a parent that passes a new function on every render
    // is told false and then the current state each time.
    return () => onBusyChange?.(false)
  }, [onBusyChange, isPending])

  const create = (event: FormEvent) => {
    // Without this, the browser would submit the form itself and load a page.
    event.preventDefault()
    // Checked here as well as on the button, so that a second submit during a request doesn't
    // create another workspace.
    if (!fields.isComplete || isPending) return
    // The address as it was sent. The fields stay editable during the request, so the error must
    // be tied to this one and not to what the field holds when the answer arrives.
    const { slug } = fields
    mutate(
      { name: fields.name.trim(), slug, issue_prefix: fields.prefix },
      {
        onSuccess: onCreated,
        onError(error) {
          // A conflict is shown twice: as a toast, and below the address field until the address
          // differs. Other failures have no field to belong to and get only the toast.
          const isTaken = isWorkspaceSlugConflict(error)
          if (isTaken) fields.setTakenSlug(slug)
          toast.error(
            isTaken
              ? t(($) => $.step_workspace.slug_conflict_toast)
              : failureText(
                  error,
                  t(($) => $.step_workspace.create_failed_toast),
                ),
          )
        },
      },
    )
  }
  return (
    <form onSubmit={create} className="flex flex-col gap-5">
      <Field label={t(($) => $.step_workspace.name_label)}>
        {(described) => (
          <Input
            {...described}
            // The first thing to do on a page that has nothing else.
            // oxlint-disable-next-line jsx-a11y/no-autofocus
            autoFocus
            autoComplete="off"
            maxLength={100}
            placeholder={t(($) => $.step_workspace.name_placeholder)}
            value={fields.name}
            onValueChange={fields.setName}
          />
        )}
      </Field>
      <Field label={t(($) => $.step_workspace.url_label)} error={fields.slugError}>
        {(described) => (
          <Input
            {...described}
            className="font-mono"
            autoComplete="off"
            spellCheck={false}
            placeholder={t(($) => $.step_workspace.slug_placeholder)}
            value={fields.slug}
            onValueChange={fields.setSlug}
          />
        )}
      </Field>
      <Field
        label={t(($) => $.step_workspace.issue_prefix_label)}
        hint={
          fields.prefix ? (
            <>
              {t(($) => $.step_workspace.issue_prefix_prefix)}
              <span className="font-mono text-foreground">{fields.prefix}-123</span>
              {t(($) => $.step_workspace.issue_prefix_suffix)}
            </>
          ) : (
            t(($) => $.step_workspace.issue_prefix_pending)
          )
        }
      >
        {(described) => (
          <Input
            {...described}
            className="font-mono"
            autoComplete="off"
            spellCheck={false}
            placeholder={fields.derivedPrefix}
            value={fields.ownPrefix}
            onValueChange={fields.setPrefix}
          />
        )}
      </Field>
      <Button type="submit" size="lg" className="mt-3" loading={isPending} disabled={!fields.isComplete}>
        {isPending ? t(($) => $.step_workspace.cta_creating) : t(($) => $.step_workspace.cta_create_workspace)}
      </Button>
    </form>
  )
}

/**
 * What an input needs to be tied to its label and note. The input must spread all of it, or the
 * label's `htmlFor` points at nothing.
 */
interface Described {
  id: string
  'aria-describedby': string | undefined
  'aria-invalid': boolean
}

interface FieldProps {
  label: string
  hint?: ReactNode
  error?: string | undefined
  children: (described: Described) => ReactNode
}

/**
 * Lays out a label, an input and a note. The input comes from a function, because the id is made
 * here and has to reach both the label and the input.
 */
function Field({ label, hint, error, children }: FieldProps) {
  const id = useId()
  // An error takes the place of the hint, so there is one note at most and `aria-describedby`
  // needs a single id.
  const note = error ?? hint
  return (
    <div className="flex flex-col gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      {children({ id, 'aria-describedby': note ? `${id}-note` : undefined, 'aria-invalid': error !== undefined })}
      {note && (
        <p
          id={`${id}-note`}
          role={error ? 'alert' : undefined}
          className={error ? 'text-caption text-destructive' : 'text-caption text-muted-foreground'}
        >
          {note}
        </p>
      )}
    </div>
  )
}
