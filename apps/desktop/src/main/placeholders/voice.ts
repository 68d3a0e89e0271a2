/*
 * Registers replies for the page's voice channels as if no speech engine were present: lists are
 * empty, transcription is refused with a reason, and saving or fetching a recording gives null.
 * The remaining requests change nothing.
 */
import { answer, hear } from '../page-door.ts'

// placeholder: voice input
export function setupVoiceInput(): void {
  answer('voice:list-models', () => ({ engineAvailable: false, models: [] }))
  answer('voice:transcribe', () => ({ ok: false, reason: 'engine-unavailable' }))
  answer('voice:history-list', () => [])
  answer('voice:history-save', () => null)
  answer('voice:history-audio', () => null)
  for (const request of [
    'voice:download-model',
    'voice:cancel-download',
    'voice:delete-model',
    'voice:history-update',
    'voice:history-remove',
    'voice:history-set-retention',
    'voice:history-clear',
  ] as const)
    answer(request, () => {})
  hear('voice:prepare', () => {})
}
