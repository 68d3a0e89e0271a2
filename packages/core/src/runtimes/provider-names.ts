/** Names of providers that differ from their capitalized id. */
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

/** Display name of a provider id. Unknown ids are capitalized: "new_tool" becomes "New Tool". */
export const providerDisplayName = (provider: string): string =>
  NAMES.get(provider) ?? provider.replace(/[_-]+/g, ' ').replace(/(^| )\p{L}/gu, (start) => start.toUpperCase())
