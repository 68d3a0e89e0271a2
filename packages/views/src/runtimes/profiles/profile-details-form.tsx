/*
 * Edits the name, command line and description of a runtime profile, for both creating and
 * updating, depending on whether `profile` is given. The fields live in one draft of plain
 * strings. Submitting checks the name and command locally, then `save` runs `send`, which parses
 * the merged draft into the request's fields. When editing, `save` also gets `readDraft`, which
 * fetches the stored profile in the same draft shape. Failures return to `submit`, which places a
 * duplicate name at its field and other errors below the form.
 */
import { useNow } from '@quorvel/core/agents/use-now.ts'
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import type { RuntimeProfile } from '@quorvel/core/api/endpoints/runtimes.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatCommandLine, parseCommandLine, type ParsedCommandLine } from '@quorvel/core/runtimes/command-line.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { buildRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import { useCreateRuntimeProfile, useUpdateRuntimeProfile } from '@quorvel/core/runtimes/runtime-mutations.ts'
import {
  profileRuntimeType,
  runtimeProfileListOptions,
  runtimeTypeLabel,
} from '@quorvel/core/runtimes/runtime-profiles.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldDescription, FieldError, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useIsChanged } from '@quorvel/ui/hooks/use-discard-question.tsx'
import { useIsClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useId, useMemo, useState } from 'react'
import { toast } from 'sonner'
import { ProviderLogo } from '../components/provider-logo.tsx'

/**
 * Limits what can be typed into the description field. `send` doesn't check the length again.
 */
const MAX_DESCRIPTION_LENGTH = 1000

interface ProfileDetailsFormProps {
  wsId: string
  /** The profile to edit. Undefined when creating one. */
  profile?: RuntimeProfile
  /** The agent program that a new profile is based on. */
  family?: string
  /**
   * Sent only when creating a profile. An edit uses the machine picked in the form instead.
   */
  daemonId?: string | undefined
  /**
   * Matters only when editing, since the form for a new profile shows its heading regardless.
   */
  hasHeading?: boolean
  /** What was typed for a new profile before the user went back to the first step. */
  typed?: ProfileDraft | undefined
  /**
   * Without this callback there is no back button. It receives the current draft if it was edited,
   * otherwise the `typed` value that the form started with, so going back and forth without typing
   * loses nothing.
   */
  onBack?: (typed: ProfileDraft | undefined) => void
  onCancel: () => void
  onSaved: (profile: RuntimeProfile, isNew: boolean) => void
}

/**
 * The fields that can fail the local check. A duplicate name is tracked separately, because only
 * the server's answer reveals it.
 */
type Invalid = 'displayName' | 'commandLine'

/**
 * Whether saving failed because another profile already has the name. The server also answers with status 409 if a
 * machine can't take the profile.
 */
const isDuplicateName = (error: unknown) =>
  hasStatus(error, 409) && !(isRecord(error.body) && error.body['code'] === 'runtime_profile_machine_conflict')

/**
 * Converts a stored profile to the strings that the inputs edit, joining the program and its
 * arguments into one command line. Without a profile, all three are empty. A missing description
 * also becomes an empty string, which `send` turns back into null when updating.
 */
const draftOf = (profile: RuntimeProfile | undefined) => ({
  displayName: profile?.display_name ?? '',
  commandLine: profile ? formatCommandLine(profile.command_name, profile.fixed_args) : '',
  description: profile?.description ?? '',
})

export type ProfileDraft = ReturnType<typeof draftOf>

/** Form for the name, command and description of a custom runtime. */
export function ProfileDetailsForm({
  wsId,
  profile,
  family = profile ? profileRuntimeType(profile) : '',
  daemonId,
  hasHeading = true,
  typed,
  onBack,
  onCancel,
  onSaved,
}: ProfileDetailsFormProps) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  const id = useId()
  const client = useQueryClient()
  const { mutateAsync: create } = useCreateRuntimeProfile(wsId)
  const { mutateAsync: update } = useUpdateRuntimeProfile(wsId)
  // Text carried over from an earlier visit to this step takes precedence over the profile's
  // values.
  const { draft, isEdited, isSaving, change, save } = useMergedDraft(typed ?? draftOf(profile))
  // Carried-over text counts as a change even before anything is edited here, since it exists
  // nowhere but in this dialog.
  useIsChanged(isEdited || typed !== undefined)
  const { displayName, commandLine, description } = draft
  // An empty string means that no machine was picked, and the update then leaves out `daemon_id`.
  const [machineDaemonId, setMachineDaemonId] = useState('')
  // Replaced on submit, not on typing, so an untouched form doesn't open with errors.
  const [invalid, setInvalid] = useState<readonly Invalid[]>([])
  const [isDuplicate, setDuplicate] = useState(false)
  const [failure, setFailure] = useState('')
  const isClosed = useIsClosed()
  // Parsed again on each change of the command line, for the preview and for the check in
  // `submit`.
  const parsed = useMemo(() => parseCommandLine(commandLine), [commandLine])

  // Used only for edits. A stale time of zero makes the query go to the server even if the list
  // was cached a moment ago.
  async function readDraft() {
    const profiles = await client.fetchQuery({ ...runtimeProfileListOptions(wsId), staleTime: 0 }) // there are no events
    // If the list no longer contains the profile, the version from the props stands in for it.
    return draftOf(profiles.find(({ id: one }) => one === profile?.id) ?? profile)
  }

  // Builds the request from `merged` rather than from the `draft` state, as the two can differ.
  async function send(merged: typeof draft) {
    // The check in `submit` covered the draft on screen. The merged command line may be another
    // one, so it is parsed again, and a failure throws before any request is sent.
    const command = parseCommandLine(merged.commandLine)
    if (!command.ok) throw new Error(command.error)
    const text = merged.description.trim()
    const shared = {
      display_name: merged.displayName.trim(),
      command_name: command.commandName,
      fixed_args: command.fixedArgs,
    }
    // An empty description is handled differently in the two cases. For input of only spaces,
    // `text` is '', so an update sends null to remove the stored description, while a creation
    // omits the key. Spreading an empty string adds no keys, which is how an unpicked machine or
    // an absent `daemonId` stays out of the request.
    const saved = await (profile
      ? update({
          profileId: profile.id,
          patch: { ...shared, description: text || null, ...(machineDaemonId && { daemon_id: machineDaemonId }) },
        })
      : create({
          ...shared,
          runtime_type: family,
          ...(text && { description: text }),
          ...(daemonId && { daemon_id: daemonId }),
        }))
    // Shown before the check below, so the user learns that the profile was saved even after
    // closing the form.
    toast.success(profile ? t(($) => $.profiles.form.toast_updated) : t(($) => $.profiles.form.toast_created))
    // `onSaved` closes the dialog. If this form was cancelled during the request, the dialog may already show another form.
    if (!isClosed.current) onSaved(saved, !profile)
  }

  // Clears the messages of the previous attempt before checking, so that an old server error
  // doesn't remain next to a new local one.
  async function submit() {
    setFailure('')
    setDuplicate(false)
    const hasName = displayName.trim() !== ''
    // Collects both faults instead of stopping at the first. A name of two spaces with an
    // unparsable command gives ['displayName', 'commandLine'], and both fields are marked at once.
    setInvalid([...(hasName ? [] : ['displayName' as const]), ...(parsed.ok ? [] : ['commandLine' as const])])
    // Tests the local values, because `invalid` keeps its old value until the next render.
    if (!hasName || !parsed.ok) return
    try {
      // For a new profile the second argument is undefined, as there is no stored version to read.
      await save(send, profile && readDraft)
    } catch (error) {
      if (isDuplicateName(error)) setDuplicate(true)
      else
        setFailure(
          failureText(
            error,
            t(($) => $.profiles.form.error_generic),
          ),
        )
    }
  }

  // Both causes mark the same field. If the name is missing, the message for that wins over the
  // one for a duplicate.
  const hasNameFault = invalid.includes('displayName') || isDuplicate
  const hasCommandFault = invalid.includes('commandLine')

  return (
    <form
      noValidate
      className="contents"
      onSubmit={(event) => {
        // Prevents the browser's own form submission, which would load a new page.
        event.preventDefault()
        // Pressing Enter in an input submits the form too, so this check keeps a second request
        // from starting during a save.
        if (!isSaving) void submit()
      }}
    >
      <div className="-m-1 flex min-h-0 flex-col gap-4 overflow-y-auto p-1">
        {(!profile || hasHeading) && (
          <div>
            {!profile && (
              <p className="text-caption text-muted-foreground">
                {t(($) => $.profiles.form.step_progress, { current: 2, total: 2 })}
              </p>
            )}
            <h3 className="text-title-sm">
              {profile ? t(($) => $.profiles.form.edit_title) : t(($) => $.profiles.form.step_details_label)}
            </h3>
          </div>
        )}
        {profile && !profile.daemon_id && (
          <MachineField wsId={wsId} value={machineDaemonId} disabled={isSaving} onChange={setMachineDaemonId} />
        )}
        <Field>
          <span className="text-label">{t(($) => $.profiles.form.family_label)}</span>
          <span className="flex items-center gap-2">
            <ProviderLogo provider={family} className="size-4 flex-none" />
            {runtimeTypeLabel(family)}
          </span>
          <FieldDescription>{t(($) => $.profiles.form.family_locked_hint)}</FieldDescription>
        </Field>
        <Field invalid={hasNameFault}>
          <FieldLabel htmlFor={`${id}-name`}>{t(($) => $.profiles.form.display_name_label)}</FieldLabel>
          <Input
            ref={focusOnMount}
            id={`${id}-name`}
            autoComplete="off"
            maxLength={100}
            aria-invalid={hasNameFault || undefined}
            placeholder={t(($) => $.profiles.form.display_name_placeholder)}
            value={displayName}
            onChange={(event) => change({ displayName: event.target.value })}
          />
          {hasNameFault && (
            <FieldError>
              {invalid.includes('displayName')
                ? t(($) => $.profiles.form.error_display_name_required)
                : t(($) => $.profiles.form.error_duplicate_name)}
            </FieldError>
          )}
        </Field>
        <Field invalid={hasCommandFault}>
          <FieldLabel htmlFor={`${id}-command`}>{t(($) => $.profiles.form.command_name_label)}</FieldLabel>
          <Input
            id={`${id}-command`}
            autoComplete="off"
            spellCheck={false}
            className="font-mono text-label font-normal"
            aria-invalid={hasCommandFault || undefined}
            placeholder={t(($) => $.profiles.form.command_name_placeholder)}
            value={commandLine}
            onChange={(event) => change({ commandLine: event.target.value })}
          />
          {hasCommandFault && !parsed.ok && (
            <FieldError>
              {parsed.error === 'empty'
                ? t(($) => $.profiles.form.error_command_required)
                : t(($) => $.profiles.form[`error_command_${parsed.error}`])}
            </FieldError>
          )}
          <CommandPreview parsed={parsed} />
        </Field>
        <Field>
          <FieldLabel htmlFor={`${id}-description`}>{t(($) => $.profiles.form.description_label)}</FieldLabel>
          <Textarea
            id={`${id}-description`}
            maxLength={MAX_DESCRIPTION_LENGTH}
            placeholder={t(($) => $.profiles.form.description_placeholder)}
            value={description}
            onChange={(event) => change({ description: event.target.value })}
          />
        </Field>
        {failure && <FieldError>{failure}</FieldError>}
      </div>
      <DialogFooter>
        {onBack && (
          <Button variant="outline" className="sm:mr-auto" onClick={() => onBack(isEdited ? draft : typed)}>
            {t(($) => $.profiles.form.back)}
          </Button>
        )}
        <Button variant="outline" onClick={onCancel}>
          {t(($) => $.profiles.form.cancel)}
        </Button>
        <Button type="submit" loading={isSaving}>
          {profile
            ? t(($) => $.profiles.form[isSaving ? 'saving' : 'save'])
            : t(($) => $.profiles.form[isSaving ? 'creating' : 'create'])}
        </Button>
      </DialogFooter>
    </form>
  )
}

/** Shows how the command line is split into the program and its arguments. No shell interprets it. */
function CommandPreview({ parsed }: { parsed: ParsedCommandLine }) {
  const { t } = useT('runtimes')
  // An unparsable command line has no parts to show, so the preview disappears until it parses. An
  // empty argument, which parsing can yield, is drawn as a non-breaking space so that its chip
  // stays visible.
  if (!parsed.ok) return null
  const chip = 'max-w-full truncate rounded-xs bg-muted px-1.5 py-0.5 font-mono text-foreground'
  return (
    <div className="flex flex-wrap items-center gap-1.5 text-caption text-muted-foreground">
      {t(($) => $.profiles.form.command_preview_executable)}
      <code className={chip}>{parsed.commandName}</code>
      {parsed.fixedArgs.length > 0 && (
        <>
          {t(($) => $.profiles.form.command_preview_args)}
          {parsed.fixedArgs.map((argument, index) => (
            <code key={index} className={chip}>
              {argument || '\u00a0'}
            </code>
          ))}
        </>
      )}
    </div>
  )
}

interface MachineFieldProps {
  wsId: string
  /**
   * The chosen daemon id, or an empty string for the placeholder.
   */
  value: string
  disabled: boolean
  onChange: (daemonId: string) => void
}

/**
 * Lets the user assign a machine. The form renders it only when editing a profile that has no
 * `daemon_id` yet.
 */
function MachineField({ wsId, value, disabled, onChange }: MachineFieldProps) {
  const { t } = useT('runtimes')
  const now = useNow()
  const { data: runtimes } = useQuery(runtimeListOptions(wsId))
  // The first item has an empty value, so a choice can be undone. Machines follow only if they are
  // local and have a daemon id, because that id is what gets saved. For two local machines of
  // which one lacks an id, the list holds the placeholder and one machine. While the runtimes are
  // loading, it holds just the placeholder.
  const items = useMemo(() => {
    const machines = buildRuntimeMachines(runtimes ?? [], { now })
    return [
      { value: '', label: t(($) => $.profiles.form.machine_placeholder) },
      ...machines.flatMap(({ mode, daemonId, title }) =>
        mode === 'local' && daemonId ? [{ value: daemonId, label: title }] : [],
      ),
    ]
  }, [runtimes, now, t])
  const label = t(($) => $.profiles.form.machine_label)
  return (
    <Field>
      <span className="text-label">{label}</span>
      <Select items={items} value={value} disabled={disabled} onValueChange={(next) => onChange(next ?? '')}>
        <SelectTrigger aria-label={label}>
          <SelectValue placeholder={t(($) => $.profiles.form.machine_placeholder)} />
        </SelectTrigger>
        <SelectContent />
      </Select>
      <FieldDescription>{t(($) => $.profiles.form.machine_hint)}</FieldDescription>
    </Field>
  )
}
