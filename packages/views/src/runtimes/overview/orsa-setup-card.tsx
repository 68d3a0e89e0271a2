import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import {
  getOrsaOnboarding,
  ORSA_PLACEHOLDER_EMOJI,
  pickContentLang,
  useBootstrapOrsa,
} from '@quorvel/core/onboarding/orsa.ts'
import { useWorkspacePaths, useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useState } from 'react'
import { DialogForm } from '../../modals/dialog-form.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { OrsaRuntimeChoice, type OrsaChoice } from '../components/orsa-runtime-choice.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'

interface OrsaSetupCardProps {
  wsId: string
  /** The workspace's runtimes, without those of hosted services. */
  runtimes: readonly AgentRuntime[]
  runtimesLoading: boolean
  currentUserId: string | null
}

/** Offers to set up the built-in assistant if the user doesn't have it yet. */
export function OrsaSetupCard({ wsId, runtimes, runtimesLoading, currentUserId }: OrsaSetupCardProps) {
  const { t } = useT('runtimes')
  const { t: ofAgents } = useT('agents')
  const locale = useLocale()
  const workspaceSlug = useWorkspaceSlug() ?? ''
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const report = useReportedChange()
  const { mutateAsync: bootstrap, isPending } = useBootstrapOrsa(wsId)
  const [isOpen, setOpen] = useState(false)
  const [choice, setChoice] = useState<OrsaChoice>()
  const usual = runtimes.find(({ status }) => status === 'online') ?? runtimes[0]
  const value = choice ?? { runtimeId: usual?.id ?? '', model: '' }

  async function start() {
    if (!value.runtimeId || isPending) return
    await report(
      async () => {
        const { chatSession } = await bootstrap({
          workspaceSlug,
          runtimeId: value.runtimeId,
          ...(value.model && { model: value.model }),
          ...getOrsaOnboarding(pickContentLang(locale)),
        })
        setOpen(false)
        push(
          paths.chatSession(chatSession.id),
          ofAgents(($) => $.creation_studio.done.title, { name: 'Orsa' }),
        )
      },
      t(($) => $.orsa_setup.failed),
    )
  }

  return (
    <section className="flex flex-wrap items-center gap-4 rounded-card border border-surface-border bg-surface p-4">
      <span
        role="img"
        aria-label={t(($) => $.orsa_setup.title)}
        className="grid size-10 flex-none place-items-center rounded-full bg-muted text-title-lg"
      >
        {ORSA_PLACEHOLDER_EMOJI}
      </span>
      <div className="min-w-60 flex-1">
        <h2 className="text-title-sm">{t(($) => $.orsa_setup.title)}</h2>
        <p className="text-pretty text-muted-foreground">{t(($) => $.orsa_setup.description)}</p>
      </div>
      <Button variant="outline" onClick={() => setOpen(true)}>
        {t(($) => $.orsa_setup.action)}
      </Button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent className="sm:max-w-120">
          <DialogForm
            title={t(($) => $.orsa_setup.dialog_title)}
            cancelLabel={t(($) => $.orsa_setup.cancel)}
            submitLabel={t(($) => $.orsa_setup.action)}
            isBusy={isPending}
            disabled={!value.runtimeId}
            onCancel={() => setOpen(false)}
            onSubmit={() => void start()}
          >
            <OrsaRuntimeChoice
              runtimes={runtimes}
              runtimesLoading={runtimesLoading}
              currentUserId={currentUserId}
              value={value}
              onChange={setChoice}
              disabled={isPending}
            />
          </DialogForm>
        </DialogContent>
      </Dialog>
    </section>
  )
}
