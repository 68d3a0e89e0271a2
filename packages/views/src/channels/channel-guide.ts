import type { ChannelKey } from '@quorvel/core/channels/messaging-channels.ts'
import { docsLocalePrefix } from '../navigation/outside-links.ts'

const documentation = `https://${import.meta.env['VITE_HOSTED_SERVER'] || 'quorvel.example'}/quorvel/docs`

/** Returns the URL of the documentation for setting up a bot. */
export const channelGuideUrl = (channel: ChannelKey, locale: string): string =>
  `${documentation}${docsLocalePrefix(locale)}/${channel}-bot-integration`
