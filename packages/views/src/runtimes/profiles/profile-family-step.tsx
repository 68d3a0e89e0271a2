import { useT } from '@quorvel/core/lib/use-t.ts'
import { RUNTIME_TYPES, runtimeTypeLabel } from '@quorvel/core/runtimes/runtime-profiles.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { ProviderLogo } from '../components/provider-logo.tsx'

interface ProfileFamilyStepProps {
  onPick: (family: string) => void
  /** The button that leaves this step: `run` returns to the catalog if `isBack` is true, otherwise it closes the dialog. */
  leave: { isBack: boolean; run: () => void }
}

/** First step of creating a custom runtime: selects the agent program that its command is compatible with. */
export function ProfileFamilyStep({ onPick, leave }: ProfileFamilyStepProps) {
  const { t } = useT('runtimes')
  return (
    <>
      <div className="flex min-h-0 flex-col gap-3 overflow-y-auto">
        <div>
          <p className="text-caption text-muted-foreground">
            {t(($) => $.profiles.form.step_progress, { current: 1, total: 2 })}
          </p>
          <h3 className="text-title-sm">{t(($) => $.profiles.form.step_family_label)}</h3>
          <p className="text-muted-foreground">{t(($) => $.profiles.form.step_family_hint)}</p>
        </div>
        <div
          role="group"
          aria-label={t(($) => $.profiles.form.family_label)}
          className="grid grid-cols-[repeat(auto-fill,minmax(9.5rem,1fr))] gap-2 p-0.5"
        >
          {RUNTIME_TYPES.map((type, at) => (
            <Button
              key={type}
              // By default, the dialog focuses its first control. That is the close button, so Enter would close it.
              ref={at === 0 ? focusOnMount : undefined}
              variant="outline"
              className="justify-start"
              onClick={() => onPick(type)}
            >
              <ProviderLogo provider={type} className="size-4 flex-none" />
              <span className="truncate">{runtimeTypeLabel(type)}</span>
            </Button>
          ))}
        </div>
      </div>
      <DialogFooter className={leave.isBack ? 'sm:justify-start' : undefined}>
        <Button variant="outline" onClick={leave.run}>
          {leave.isBack ? t(($) => $.profiles.form.back) : t(($) => $.profiles.form.cancel)}
        </Button>
      </DialogFooter>
    </>
  )
}
