/** Names that are not just the id with a capital. */
const NAMES = new Map([
  ['codebuddy', 'CodeBuddy'],
  ['opencode', 'OpenCode'],
  ['deveco', 'DevEco'],
  ['codearts', 'CodeArts'],
  ['openclaw', 'OpenClaw'],
  ['omp', 'OMP'],
  ['qoderclicn', 'Qoder CN'],
  ['qoder_cloud', 'Qoder Cloud'],
  ['traecli', 'Trae'],
  ['qwenpaw', 'QwenPaw'],
  ['mcode', 'MCode'],
  ['museapp', 'Muse App'],
  ['dsh', 'DSH'],
  ['zeroclaw', 'ZeroClaw'],
  ['zcode', 'ZCode'],
])

/** The name of the agent program behind a provider id. Ids that are not known here keep their own words. */
export const providerDisplayName = (provider: string): string =>
  NAMES.get(provider) ?? provider.replace(/[_-]+/g, ' ').replace(/(^| )\p{L}/gu, (start) => start.toUpperCase())
