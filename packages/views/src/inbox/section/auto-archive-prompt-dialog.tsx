import {
  AUTO_ARCHIVE_PRESET_ORDER,
  AUTO_ARCHIVE_PRESETS,
  type AutoArchivePreset,
  autoArchivePreferences,
  type PreferenceMap,
} from '@quorvel/core/inbox/preferences/preference-table.ts'
import { useResolveAutoArchivePrompt } from '@quorvel/core/inbox/preferences/preference-mutations.ts'
import { notificationPreferenceOptions } from '@quorvel/core/inbox/system-notifications.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { RadioGroup } from '@quorvel/ui/components/radio-group.tsx'
import { RadioOption } from '@quorvel/ui/components/radio-option.tsx'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useReportedChange } from '../../platform/use-reported-change.ts'

const PROMPT_ORDER = AUTO_ARCHIVE_PRESET_ORDER

interface AutoArchivePromptDialogProps {
  wsId: string
  /** Whether a notification is open on the inbox page. */
  active: boolean
}

/** Asks the user once which of their own actions should archive a notification. Closing the dialog keeps the current settings. */
export function AutoArchivePromptDialog({ wsId, active }: AutoArchivePromptDialogProps) {
  const { t } = useT('inbox')
  const { t: ofSettings } = useT('settings')
  const report = useReportedChange()
  const { data } = useQuery(notificationPreferenceOptions(wsId, useWorkspaceSlug() ?? ''))
  const { mutateAsync: resolve } = useResolveAutoArchivePrompt()
  const [preset, setPreset] = useState<AutoArchivePreset>('handled')
  const [isAnswered, setAnswered] = useState(false)
  const answer = async (preferences: PreferenceMap) => {
    setAnswered(true)
    await report(
      () => resolve(preferences),
      ofSettings(($) => $.notifications.toast_failed),
    )
  }
  const title = t(($) => $.auto_archive_prompt.title)
  return (
    <Dialog
      // This dialog opens by itself, so a click outside of it may have been meant for the page.
      disablePointerDismissal
      open={active && !isAnswered && data?.auto_archive_prompt === true}
      onOpenChange={(open) => !open && void answer({})}
    >
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{t(($) => $.auto_archive_prompt.description)}</DialogDescription>
        </DialogHeader>
        <RadioGroup aria-label={title} value={preset} onValueChange={(value) => setPreset(value)}>
          {PROMPT_ORDER.map((option) => (
            <RadioOption
              key={option}
              value={option}
              title={
                <span className="flex items-center gap-2">
                  {ofSettings(($) => $.notifications.leaving.auto_presets[option])}
                  {option === 'handled' && (
                    <Badge variant="secondary">{ofSettings(($) => $.notifications.leaving.auto_recommended)}</Badge>
                  )}
                </span>
              }
              hint={t(($) => $.auto_archive_prompt.options[option])}
            />
          ))}
        </RadioGroup>
        <DialogFooter className="items-center">
          <span className="mr-auto text-caption text-muted-foreground">{t(($) => $.auto_archive_prompt.hint)}</span>
          <Button onClick={() => void answer(autoArchivePreferences(AUTO_ARCHIVE_PRESETS[preset]))}>
            {t(($) => $.auto_archive_prompt.confirm)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
