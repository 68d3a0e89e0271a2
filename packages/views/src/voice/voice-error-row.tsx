/*
 * Shows a failed dictation as an alert with an icon, a translated text and buttons. VoiceErrorRow
 * checks the composer's session and passes its failure on to VoiceErrorContent, which needs no
 * session and can also be rendered without one.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { CircleAlert, MicOff, X } from 'lucide-react'
import type { ComposerVoice } from './composer-voice.ts'
import { cancelVoice, retryVoice } from './dictation.ts'
import type { VoiceFailure } from './microphone.ts'

/**
 * The Record type makes the compiler demand a text key for each failure, so a new member of
 * VoiceFailure can't be forgotten here.
 */
const TEXTS: Record<VoiceFailure, string> = {
  'permission-denied': 'permission_denied',
  'no-microphone': 'no_microphone',
  'no-speech': 'no_speech',
  unavailable: 'unavailable',
  'transcription-failed': 'transcription_failed',
  failed: 'microphone_failed',
}

/**
 * Retry is left out for 'unavailable', while dismissing is possible for each failure.
 */
export function VoiceErrorContent({ error, className }: { error: VoiceFailure; className?: string }) {
  const { t } = useT('editor')
  // These two mean refused access or no device found. The less specific 'failed' gets the general
  // icon.
  const Icon = error === 'permission-denied' || error === 'no-microphone' ? MicOff : CircleAlert
  return (
    <div role="alert" className={cn('flex items-center gap-2 text-label font-normal text-destructive', className)}>
      <Icon size={16} className="flex-none" />
      <span className="min-w-0 flex-1">{t(($) => $.voice.errors[TEXTS[error]])}</span>
      {error !== 'unavailable' && (
        <Button variant="ghost" size="xs" onClick={retryVoice}>
          {t(($) => $.voice.retry)}
        </Button>
      )}
      <IconButton size="icon-xs" label={t(($) => $.voice.dismiss)} onClick={cancelVoice}>
        <X size={14} />
      </IconButton>
    </div>
  )
}

/** The error of this composer's last dictation. */
export const VoiceErrorRow = ({ voice: { session }, className }: { voice: ComposerVoice; className?: string }) =>
  session?.phase === 'error' && session.error ? (
    <VoiceErrorContent error={session.error} {...(className && { className })} />
  ) : null
