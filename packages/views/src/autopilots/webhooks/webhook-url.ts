import { api } from '@quorvel/core/api/client.ts'
import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'

interface WebhookUrlParts {
  trigger: Pick<AutopilotTrigger, 'webhook_url' | 'webhook_path'>
  /** The server's URL. Empty if this page was loaded from the same server. */
  apiBaseUrl: string
  currentOrigin: string | undefined
}

/** Returns the URL for external services. Servers that know their public address send a complete URL, others only the path. */
export function buildAutopilotWebhookUrl({ trigger, apiBaseUrl, currentOrigin }: WebhookUrlParts): string | undefined {
  if (trigger.webhook_url) return trigger.webhook_url
  const base = [apiBaseUrl, currentOrigin ?? ''].find((address) => /^https?:/.test(address))
  if (!trigger.webhook_path || !base) return undefined
  return `${base.replace(/\/+$/, '')}/${trigger.webhook_path.replace(/^\/+/, '')}`
}

const MASK = '•'.repeat(12)

/** Returns only the server's address, because the secret token can be anywhere in the path. */
export function maskAutopilotWebhookUrl(url: string): string {
  const { origin } = URL.parse(url) ?? {}
  return origin && origin !== 'null' ? `${origin}/${MASK}` : MASK
}

/** Returns a trigger's complete URL, based on the server and page that the application currently uses. */
export const webhookUrlHere = (trigger: AutopilotTrigger): string | undefined =>
  buildAutopilotWebhookUrl({ trigger, apiBaseUrl: api.getBaseUrl(), currentOrigin: globalThis.location?.origin })
