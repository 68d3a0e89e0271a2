import type { VoiceAPI } from '../shared/channels.ts'
import { ask, subscribe, tell } from './messages.ts'

export const voice: VoiceAPI = {
  listModels: () => ask('voice:list-models'),
  onModelsChanged: (callback) => subscribe('voice:models', callback),
  downloadModel: (id) => ask('voice:download-model', id),
  cancelDownload: (id) => ask('voice:cancel-download', id),
  deleteModel: (id) => ask('voice:delete-model', id),
  prepare: (request) => tell('voice:prepare', request),
  transcribe: (request) => ask('voice:transcribe', request),
  history: {
    list: () => ask('voice:history:list'),
    onChanged: (callback) => subscribe('voice:history:changed', () => callback()),
    save: (recording) => ask('voice:history:save', recording),
    update: (id, change) => ask('voice:history:update', { id, change }),
    audio: (id) => ask('voice:history:audio', id),
    remove: (id) => ask('voice:history:remove', id),
    setRetention: (keepDays) => ask('voice:history:retention', keepDays),
    clear: () => ask('voice:history:clear'),
  },
}
