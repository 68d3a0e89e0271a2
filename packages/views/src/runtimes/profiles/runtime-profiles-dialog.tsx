import type { RuntimeProfile } from '@quorvel/core/api/endpoints/runtimes.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { buildRuntimeCatalog, runtimeProfileListOptions } from '@quorvel/core/runtimes/runtime-profiles.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Plus, SquareTerminal, X } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { customRuntimeDocsHref } from '../docs-links.ts'
import { ProfileCatalog } from './profile-catalog.tsx'
import { ProfileDetailsForm, type ProfileDraft } from './profile-details-form.tsx'
import { ProfileFamilyStep } from './profile-family-step.tsx'

export interface RuntimeProfilesDialogProps {
  wsId: string
  intent?: 'manage' | 'create' | 'edit'
  /** Id of the daemon on whose machine a new profile will run. */
  daemonId?: string
  machineName?: string
  /** The profile to edit when the dialog opens. */
  initialProfile?: RuntimeProfile
  onProfileCreated?: (profile: RuntimeProfile) => void
  onClose: () => void
}

type Surface =
  | { kind: 'catalog' }
  | { kind: 'create'; family?: string; typed?: ProfileDraft | undefined }
  | { kind: 'edit'; profile: RuntimeProfile }

const noProfiles: RuntimeProfile[] = []

function firstSurface({ intent, initialProfile }: RuntimeProfilesDialogProps): Surface {
  if (intent === 'create') return { kind: 'create' }
  return intent === 'edit' && initialProfile ? { kind: 'edit', profile: initialProfile } : { kind: 'catalog' }
}

/** Dialog for custom runtimes: the catalog, and the forms for creating and editing them. */
export function RuntimeProfilesDialog(props: RuntimeProfilesDialogProps) {
  const { wsId, intent = 'manage', daemonId, machineName, onProfileCreated, onClose } = props
  const { t } = useT('runtimes')
  const { getShareableUrl } = useNavigationActions()
  const docsHref = getShareableUrl(customRuntimeDocsHref(useLocale()))
  const { data: profiles = noProfiles, isPending } = useQuery(runtimeProfileListOptions(wsId))
  const catalog = useMemo(() => buildRuntimeCatalog(profiles), [profiles])
  const [surface, setSurface] = useState(() => firstSurface(props))
  const [selectedId, setSelectedId] = useState<string>()
  const create = () => setSurface({ kind: 'create' })
  /** Returns to the catalog, or closes the dialog if it was opened directly on a form. */
  const leaveForm = () => (intent === 'manage' ? setSurface({ kind: 'catalog' }) : onClose())

  function handleSaved(profile: RuntimeProfile, isNew: boolean) {
    if (isNew) onProfileCreated?.(profile)
    setSelectedId(profile.id)
    leaveForm()
  }

  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent
        showCloseButton={false}
        onClick={(event) => event.stopPropagation()}
        className={cn('max-h-[min(46rem,calc(100%-2rem))]', intent === 'manage' ? 'sm:max-w-4xl' : 'sm:max-w-xl')}
      >
        <DialogHeader>
          <div className="flex items-center gap-2">
            <SquareTerminal size={18} aria-hidden className="flex-none text-muted-foreground" />
            <DialogTitle className="min-w-0 flex-1">
              {intent === 'manage' ? t(($) => $.profiles.dialog_title) : t(($) => $.profiles.form[`${intent}_title`])}
            </DialogTitle>
            {surface.kind === 'catalog' && catalog.customs.length > 0 && (
              <Button size="sm" onClick={create}>
                <Plus />
                {t(($) => $.profiles.add_new)}
              </Button>
            )}
            <DialogClose
              render={
                <IconButton label={t(($) => $.profiles.close)}>
                  <X />
                </IconButton>
              }
            />
          </div>
          <DialogDescription>
            {intent === 'create'
              ? t(($) => $.profiles.create_dialog_description, {
                  machine: machineName ?? t(($) => $.profiles.this_machine),
                })
              : t(($) => $.profiles.dialog_description)}{' '}
            <a href={docsHref} target="_blank" rel="noopener noreferrer" className="text-brand hover:underline">
              {t(($) => $.profiles.learn_more)}
            </a>
          </DialogDescription>
        </DialogHeader>
        {surface.kind === 'catalog' ? (
          <ProfileCatalog
            wsId={wsId}
            catalog={catalog}
            loading={isPending}
            selectedId={selectedId}
            onSelect={setSelectedId}
            onCreate={create}
            onEdit={(profile) => setSurface({ kind: 'edit', profile })}
          />
        ) : surface.kind === 'create' && surface.family === undefined ? (
          <ProfileFamilyStep
            onPick={(family) => setSurface({ ...surface, family })}
            leave={{ isBack: intent === 'manage', run: leaveForm }}
          />
        ) : (
          <ProfileDetailsForm
            key={surface.kind}
            wsId={wsId}
            {...(surface.kind === 'edit'
              ? { profile: surface.profile, hasHeading: intent !== 'edit' }
              : {
                  family: surface.family,
                  daemonId,
                  typed: surface.typed,
                  onBack: (typed) => setSurface({ kind: 'create', typed }),
                })}
            onCancel={leaveForm}
            onSaved={handleSaved}
          />
        )}
      </DialogContent>
    </Dialog>
  )
}
