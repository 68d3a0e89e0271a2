/*
 * Renders the dialog that a composer shows while its showSetup is set, with the model list and a
 * button that starts dictation. The open state is controlled from outside: closing calls
 * cancelVoice, and the dialog disappears once showSetup turns false. Downloading a model records
 * it as the preferred one in the settings, and the start button becomes usable as soon as the
 * model snapshot contains a ready model.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { Mic } from 'lucide-react'
import { useEditorOverlayOwner } from '../editor/host/overlay-owner.ts'
import type { ComposerVoice } from './composer-voice.ts'
import { cancelVoice, toggleVoice } from './dictation.ts'
import { VoiceModelRows } from './voice-model-rows.tsx'
import { pickVoiceModel, useVoiceModels } from './voice-runtime.ts'

/** Opens when dictation starts without a speech model, and offers to download one. */
export function VoiceSetupDialog({ voice: { id, showSetup } }: { voice: ComposerVoice }) {
  const { t } = useT('editor')
  const modelId = useVoiceSettingsStore((settings) => settings.modelId)
  // Runs when a download is chosen, not when it completes, so the preferred id may belong to a
  // model that isn't ready yet.
  const update = useVoiceSettingsStore((settings) => settings.update)
  // Undefined while no model is ready or no snapshot has arrived, which disables the start button.
  // If the preferred model is still downloading but another is ready, that other one enables it.
  const model = pickVoiceModel(useVoiceModels(), modelId)
  // Keeps a surrounding popover open when the dialog is clicked.
  const owner = useEditorOverlayOwner()
  return (
    <Dialog open={showSetup} onOpenChange={(open) => !open && cancelVoice()}>
      <DialogContent {...(owner && { [OVERLAY_OWNER]: owner })}>
        <DialogHeader>
          <DialogTitle>{t(($) => $.voice.setup.title)}</DialogTitle>
          <DialogDescription>{t(($) => $.voice.setup.description)}</DialogDescription>
        </DialogHeader>
        <div className="min-h-0 overflow-y-auto rounded-card border">
          <VoiceModelRows onDownload={(next) => update({ modelId: next })} />
        </div>
        <DialogFooter>
          <Button variant="outline" onClick={cancelVoice}>
            {t(($) => $.voice.setup.later)}
          </Button>
          <Button disabled={!model} onClick={() => toggleVoice(id)}>
            <Mic />
            {t(($) => $.voice.setup.start)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
