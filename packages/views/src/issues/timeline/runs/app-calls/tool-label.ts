import { capitalized } from '@quorvel/core/lib/capitalized.ts'

/** "Send email" for the tool `GMAIL_SEND_EMAIL` of the app `gmail`. */
export function toolLabel(toolkitSlug: string, toolSlug: string): string {
  const prefix = `${toolkitSlug.toUpperCase().replaceAll('-', '_')}_`
  const own = toolSlug.toUpperCase().startsWith(prefix) ? toolSlug.slice(prefix.length) : toolSlug
  const words = own.toLowerCase().replaceAll(/_+/g, ' ').trim()
  return capitalized(words) || toolSlug
}
