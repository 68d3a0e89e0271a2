/**
 * Agent programs report model names in many forms: with a provider prefix, in a cloud's own notation, with a date, or
 * as a display name. These functions convert them to the ids under which a price may be listed, best match first.
 */

export const normalizeProvider = (provider: string | null | undefined): string => (provider ?? '').trim().toLowerCase()

export const qualify = (provider: string, key: string): string =>
  key.startsWith(`${provider}/`) ? key : `${provider}/${key}`

const distinct = (ids: readonly string[]) => [...new Set(ids.filter(Boolean))]

/**
 * Converts "openrouter/google/gemini-2.5-pro" to "gemini-2.5-pro". A segment with a dot is a cloud region, not a
 * provider.
 */
const stripProvider = (id: string) => id.replace(/^(?:[a-z][\w-]*[/:])+/i, '')
const dashClaude = (id: string) => (id.startsWith('claude-') ? id.replaceAll('.', '-') : id)
const stripContextTag = (id: string) => id.replace(/\[[^\]]+\]$/, '')
const stripDate = (id: string) => id.replace(/-(?:20\d\d-\d\d-\d\d|20\d{6}|latest)$/, '')

const bedrockId = /^(?:(?:us|eu|apac|global)\.)?anthropic\.(?=claude-)/
const stripBedrock = (id: string) =>
  bedrockId.test(id) ? id.replace(bedrockId, '').replace(/-v\d+:\d+(?=(?:\[[^\]]+\])?$)/, '') : id

const geminiVariant = '(flash(?:-lite)?|pro|argon|carbon|hydrogen|neon)'
const geminiName = new RegExp(
  String.raw`^gemini (\d+(?:\.\d+)?) ${geminiVariant}(?: \((?:minimal|low|medium|high|extra)\))?$`,
  'i',
)
const geminiSlug = new RegExp(
  String.raw`^(gemini-\d+(?:\.\d+)?-${geminiVariant})(?:-(?:minimal|low|medium|high|xhigh))?$`,
  'i',
)
function readGemini(id: string): string {
  const [, version, variant] = geminiName.exec(id) ?? []
  if (version && variant) return `gemini-${version}-${variant}`.toLowerCase()
  return geminiSlug.exec(id)?.[1]?.toLowerCase() ?? id
}

/**
 * Caches the results of `canonicalCandidates`, because each render looks up the prices of all usage rows several times.
 */
const canonicalCandidatesCache = new Map<string, readonly string[]>()

/** Returns the ids under which a model may be listed for all providers, best match first. */
export function canonicalCandidates(model: string): readonly string[] {
  const known = canonicalCandidatesCache.get(model)
  if (known) return known
  const bare = stripProvider(model)
  const dashed = dashClaude(bare)
  const untagged = stripContextTag(dashed)
  const spellings = [model, bare, dashed, untagged, dashClaude(stripContextTag(stripBedrock(bare)))]
  const candidates = distinct([
    ...spellings,
    ...spellings.map(stripDate),
    readGemini(untagged),
    readGemini(stripDate(untagged)),
  ])
  canonicalCandidatesCache.set(model, candidates)
  return candidates
}

const CURSOR_VARIANT_SUFFIX = /-(?:fast|thinking|none|minimal|low|medium|high|xhigh|extra-high|max)$/

export function cursorBaseModel(model: string): { base: string; fast: boolean } {
  let id = model.trim().toLowerCase()
  const [tag, options = ''] = /\[([^\]]*)\]$/.exec(id) ?? []
  let fast = options.split(',').some((option) => /^\s*fast\s*=\s*true\s*$/.test(option))
  if (tag) id = id.slice(0, -tag.length)
  for (let suffix; (suffix = CURSOR_VARIANT_SUFFIX.exec(id)?.[0]); id = id.slice(0, -suffix.length))
    fast ||= suffix === '-fast'
  return { base: id.replace(/^cursor-/, ''), fast }
}

export function cursorPricingCandidates(model: string, canonical: readonly string[]): string[] {
  const { base, fast } = cursorBaseModel(model)
  // The fast variant is more expensive, so it must never fall back to the normal price.
  if (fast) return [qualify('cursor', model), `cursor/${base}-fast`]
  const qualified = canonical.map((id) => qualify('cursor', id))
  return base ? distinct([...qualified, `cursor/${base}`, base, ...canonical]) : [...qualified, ...canonical]
}

const providers = String.raw`^(?:[a-z][\w-]*[/:])*`
const claudeFamily = '(?:opus|sonnet|haiku|fable)'
const claudeEffort = '(?:minimal|low|medium|high|thinking)'
const ANTIGRAVITY_CLAUDE_DISPLAY = new RegExp(
  String.raw`${providers}claude (${claudeFamily}) (\d+(?:[.-]\d+)?)(?: \(${claudeEffort}\))?$`,
  'i',
)
const ANTIGRAVITY_CLAUDE_EFFORT = new RegExp(
  String.raw`${providers}(claude-${claudeFamily}-\d+(?:[.-]\d+)?)-${claudeEffort}$`,
  'i',
)
const ANTIGRAVITY_GPT_OSS_120B = new RegExp(
  String.raw`${providers}gpt-oss(?:-120b(?:-(?:low|medium|high))?| 120b(?: \((?:low|medium|high)\))?)$`,
  'i',
)

export function antigravityBaseModel(model: string): string | undefined {
  const id = stripContextTag(model.trim())
  const [, family, version] = ANTIGRAVITY_CLAUDE_DISPLAY.exec(id) ?? []
  const claude = family && version ? `claude-${family}-${version}` : ANTIGRAVITY_CLAUDE_EFFORT.exec(id)?.[1]
  if (claude) return claude.replaceAll('.', '-').toLowerCase()
  return ANTIGRAVITY_GPT_OSS_120B.test(id) ? 'gpt-oss-120b' : undefined
}

export function antigravityPricingCandidates(model: string, base: readonly string[], provider: string): string[] {
  const resolved = antigravityBaseModel(model)
  const ids = resolved ? [...base, resolved] : base
  return [...ids.map((id) => qualify(provider, id)), ...ids]
}

/** Returns all ids under which a model's price may be listed, in order of priority. */
export function pricingCandidates(model: string, provider?: string | null): readonly string[] {
  const canonical = canonicalCandidates(model)
  const name = normalizeProvider(provider)
  if (name === '') return canonical
  if (name === 'cursor') return cursorPricingCandidates(model, canonical)
  if (name === 'antigravity') return antigravityPricingCandidates(model, canonical, name)
  return [...canonical.map((id) => qualify(name, id)), ...canonical]
}
