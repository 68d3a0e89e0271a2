import { api } from '@quorvel/core/api/client.ts'
import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'

interface WebhookUrlParts {
  trigger: Pick<AutopilotTrigger, 'webhook_url' | 'webhook_path'>
  /** Where this client reaches the server; empty in a page that the server itself sent. */
  apiBaseUrl: string
  currentOrigin: string | undefined
}

/** The address that other services call. Servers that know their public address send all of it, others just the path. */
export function buildAutopilotWebhookUrl({ trigger, apiBaseUrl, currentOrigin }: WebhookUrlParts): string | undefined {
  if (trigger.webhook_url) return trigger.webhook_url
  const base = [apiBaseUrl, currentOrigin ?? ''].find((address) => /^https?:/.test(address))
  if (!trigger.webhook_path || !base) return undefined
  return `${base.replace(/\/+$/, '')}/${trigger.webhook_path.replace(/^\/+/, '')}`
}

const MASK = '•'.repeat(12)

/** Names only the server: where the token stands in the path is the server's choice. */
export function maskAutopilotWebhookUrl(url: string): string {
  const { origin } = URL.parse(url) ?? {}
  return origin && origin !== 'null' ? `${origin}/${MASK}` : MASK
}

/** The address as this page would call it. */
export const webhookUrlHere = (trigger: AutopilotTrigger): string | undefined =>
  buildAutopilotWebhookUrl({ trigger, apiBaseUrl: api.getBaseUrl(), currentOrigin: globalThis.location?.origin })
