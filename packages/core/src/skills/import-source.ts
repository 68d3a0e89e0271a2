import type { SkillSources } from '../config/config-store.ts'

export type ImportSource = keyof SkillSources

/** The sources for imports, in display order. */
export const IMPORT_SOURCES: readonly ImportSource[] = ['clawhub', 'skills_sh', 'github', 'skillhub']

/** Path of a skill on a skill hub. */
const hubPath = /\/skill\.md$|^\/space\/[^/]+\/[^/]+\/?$/i

/** Detects an import source from the form of a URL. The server decides whether it can be imported. */
export function detectImportSource(address: string, sources: SkillSources): ImportSource | undefined {
  const typed = address.trim()
  const url = typed && URL.parse(/^https?:\/\//i.test(typed) ? typed : `https://${typed}`)
  if (!url) return undefined
  const isHostOf = (source: ImportSource) => {
    const host = sources[source]?.toLowerCase()
    return Boolean(host) && (url.hostname === host || url.hostname === `www.${host}`)
  }
  const known = (['clawhub', 'skills_sh', 'github'] as const).find(isHostOf)
  if (known) return known
  return sources.skillhub && url.host === sources.skillhub.toLowerCase() && hubPath.test(url.pathname)
    ? 'skillhub'
    : undefined
}
