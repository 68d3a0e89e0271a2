/** The public source repository. Release builds set its address. */
const repository: string = import.meta.env['VITE_PUBLIC_REPOSITORY'] || 'https://quorvel.example/source'

export const installationGuide = `${repository}/blob/main/docs/command-line-tool.md`
export const releaseNotes = (version: string): string => `${repository}/releases/tag/v${encodeURIComponent(version)}`
