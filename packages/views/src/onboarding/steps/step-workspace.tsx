/*
 * Lets the user open an existing workspace or create a new one, and hands the result to the flow
 * through the same callback either way. The text fields come from the caller, while the selected
 * card is local state. Together with the config flag and the state of the mutation, they decide
 * the hint, label and action of the footer. A footer without an action has a disabled button, so
 * one function settles both what the button says and whether it works.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { isWorkspaceSlugConflict, useCreateWorkspace } from '@quorvel/core/workspace/workspace-mutations.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { useSignOut } from '../../auth/sign-out-question.tsx'
import { StepFooter, StepHeading } from '../frame/step-blocks.tsx'
import type { WorkspaceFields } from '../../workspace/use-workspace-fields.ts'
import { CreateNewWorkspaceCard, ExistingWorkspaceCard } from './workspace-cards.tsx'
import { WorkspaceCreateFields } from '../../workspace/workspace-create-fields.tsx'

interface StepWorkspaceProps {
  fields: WorkspaceFields
  /** A workspace that the user already has, and can continue with. */
  existing?: Workspace | undefined
  /**
   * Also called with the existing workspace when the user opens that one, so a call does not mean
   * that something was created.
   */
  onCreated: (workspace: Workspace) => void
  /** Called with true while the workspace is being created, so that the flow can disable leaving the step. */
  onBusyChange?: (busy: boolean) => void
}

/**
 * Null means that no card is selected. The choice matters just when there is an existing
 * workspace, because the form is otherwise shown without cards.
 */
type Choice = 'existing' | 'create' | null

export function StepWorkspace({ fields, existing, onCreated, onBusyChange }: StepWorkspaceProps) {
  const { t } = useT('onboarding')
  const { signOut, question } = useSignOut()
  const isDisabled = useConfigStore((state) => state.workspaceCreationDisabled)
  // With creation disabled, the existing workspace is the only card and starts out selected. This
  // is an initial value: a later change of the flag or of `existing` does not select anything.
  const [choice, setChoice] = useState<Choice>(isDisabled && existing ? 'existing' : null)
  // Pressing the selected card again clears the choice, so 'create' followed by 'create' ends at
  // null.
  const toggle = (next: Choice) => () => setChoice(choice === next ? null : next)
  const { create, isCreating } = useCreate(fields, onCreated)
  // The cleanup reports false on unmount too, so the flow does not stay locked when the step
  // disappears during a request. A callback with a new identity on each render would make the
  // effect run again each time.
  useEffect(() => {
    onBusyChange?.(isCreating)
    return () => onBusyChange?.(false)
  }, [onBusyChange, isCreating])

  const heading = useHeading(existing?.name, isDisabled)
  // This return has to stay below the hooks, since React needs them to run in the same order on
  // each render.
  if (!existing && isDisabled)
    return (
      <>
        <StepHeading {...heading} />
        <Button variant="outline" size="lg" onClick={signOut}>
          {t(($) => $.step_workspace.creation_disabled_logout)}
        </Button>
        {question}
      </>
    )

  // True when the form is on screen. The flag also overrules a 'create' choice that was made
  // before creation became disabled.
  const isMaking = !isDisabled && (!existing || choice === 'create')
  // The <form> element makes the window ask before a link or notification discards this text.
  const form = (
    <form>
      <WorkspaceCreateFields fields={fields} isCreating={isCreating} onSubmit={create} />
    </form>
  )
  const name = fields.name.trim()
  // The order of the cases matters, because each one relies on the earlier ones not having
  // applied.
  const footer = () => {
    // The user can still select this card while a creation is pending. The action is withheld
    // then, so that the old workspace is not opened while the new one is on its way.
    if (existing && choice === 'existing')
      return {
        hint: t(($) => $.step_workspace.hint_opening, { name: existing.name }),
        label: t(($) => $.step_workspace.cta_open, { name: existing.name }),
        action: isCreating ? undefined : () => onCreated(existing),
      }
    if (!isMaking) return { hint: t(($) => $.step_workspace.hint_pick), label: t(($) => $.common.continue) }
    if (isCreating)
      return {
        hint: t(($) => $.step_workspace.hint_creating_pending, {
          name: name || t(($) => $.step_workspace.hint_creating_fallback),
        }),
        label: t(($) => $.step_workspace.cta_creating),
      }
    if (!fields.isComplete)
      return {
        hint: t(($) => $.step_workspace.hint_name_first),
        label: t(($) => $.step_workspace.cta_create_workspace),
      }
    return {
      hint: t(($) => $.step_workspace.hint_creating, { name }),
      label: t(($) => $.step_workspace.cta_create_named, { name }),
      action: create,
    }
  }
  const { hint, label, action } = footer()
  return (
    <>
      <StepHeading {...heading} />
      {existing ? (
        <div role="radiogroup" aria-label={heading.title} className="flex flex-col gap-3">
          <ExistingWorkspaceCard workspace={existing} selected={choice === 'existing'} onSelect={toggle('existing')} />
          {!isDisabled && (
            <CreateNewWorkspaceCard selected={choice === 'create'} onSelect={toggle('create')}>
              {form}
            </CreateNewWorkspaceCard>
          )}
        </div>
      ) : (
        form
      )}
      <StepFooter hint={hint}>
        <Button size="lg" loading={isMaking && isCreating} disabled={!action} onClick={action}>
          <span className="truncate">{label}</span>
        </Button>
      </StepFooter>
    </>
  )
}

/**
 * Puts the translation keys together from a prefix and a suffix, so a search for a full key does
 * not lead here. With a name and creation enabled, they are headline_resume and lede_resume.
 * Without a name and with creation disabled, they are creation_disabled_headline and
 * creation_disabled_lede.
 */
function useHeading(name: string | undefined, isDisabled: boolean): { title: string; description: string } {
  const { t } = useT('onboarding')
  const at = isDisabled ? 'creation_disabled_' : ''
  const end = name === undefined ? (isDisabled ? '' : '_first') : '_resume'
  return {
    title: t(($) => $.step_workspace[`${at}headline${end}`], { name }),
    description: t(($) => $.step_workspace[`${at}lede${end}`]),
  }
}

/**
 * Sends the fields and reports errors as toasts. The form and the footer button both call
 * `create`, so it checks for itself that the fields are complete and that no request is running.
 */
function useCreate(fields: WorkspaceFields, onCreated: (workspace: Workspace) => void) {
  const { t } = useT('onboarding')
  const failureText = useFailureText()
  const { mutate, isPending } = useCreateWorkspace()
  const create = () => {
    if (!fields.isComplete || isPending) return
    // Holds the slug that was sent, so that a conflict marks exactly that value as taken.
    const { slug } = fields
    mutate(
      { name: fields.name.trim(), slug, issue_prefix: fields.prefix },
      {
        onSuccess: onCreated,
        // A slug conflict is also written back to the fields, whereas other errors just produce a
        // toast.
        onError: (error) => {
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
  return { create, isCreating: isPending }
}
