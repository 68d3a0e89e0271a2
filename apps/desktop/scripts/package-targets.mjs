/**
 * @typedef {'mac' | 'win' | 'linux'} PlatformKey
 * @typedef {{ platform: PlatformKey, arch: string }} Target
 * @typedef {{ appName: string, appId: string, protocol: string, artifactPrefix: string }} Brand
 * @typedef {{
 *   allPlatforms: boolean, sharedArgs: string[], platformTargets: Record<PlatformKey, string[]>,
 *   requestedPlatforms: PlatformKey[], requestedArchs: string[],
 * }} ParsedArguments
 */

/** @type {Record<PlatformKey, { flags: string[], builderFlag: string, nodePlatform: string, label: string }>} */
export const PLATFORM_CONFIG = {
  mac: { flags: ['--mac', '--macos', '-m'], builderFlag: '--mac', nodePlatform: 'darwin', label: 'macOS' },
  win: { flags: ['--win', '--windows', '-w'], builderFlag: '--win', nodePlatform: 'win32', label: 'Windows' },
  linux: { flags: ['--linux', '-l'], builderFlag: '--linux', nodePlatform: 'linux', label: 'Linux' },
}
const platformKeys = /** @type {PlatformKey[]} */ (Object.keys(PLATFORM_CONFIG))
const ARCH_FLAGS = new Map(['x64', 'arm64', 'ia32', 'armv7l', 'universal'].map((arch) => [`--${arch}`, arch]))
/** The processor types for which the command-line tool can be built. */
const SUPPORTED_CLI_ARCHS = ['x64', 'arm64']

/** @type {Target[]} */
export const MAC_ALL_PLATFORM_TARGETS = [
  { platform: 'mac', arch: 'arm64' },
  { platform: 'mac', arch: 'x64' },
  { platform: 'win', arch: 'x64' },
  { platform: 'win', arch: 'arm64' },
  { platform: 'linux', arch: 'x64' },
  { platform: 'linux', arch: 'arm64' },
]

/** @param {Target} target */
export const nameOf = ({ platform, arch }) => `${PLATFORM_CONFIG[platform].label} ${arch}`

/** Removes the "--" that `npm run package -- …` passes on as the first argument. @param {string[]} args */
export const stripLeadingSeparator = (args) => (args[0] === '--' ? args.slice(1) : args)

/** @template Value @param {Value[]} list @param {Value} value */
const addOnce = (list, value) => {
  if (!list.includes(value)) list.push(value)
}

/** @param {string[]} args @returns {ParsedArguments} */
export function parsePackageArgs(args) {
  /** @type {ParsedArguments} */
  const parsed = {
    allPlatforms: false,
    sharedArgs: [],
    platformTargets: { mac: [], win: [], linux: [] },
    requestedPlatforms: [],
    requestedArchs: [],
  }
  for (let at = 0; at < args.length; at += 1) {
    const arg = args[at] ?? ''
    const platform = platformKeys.find((key) => PLATFORM_CONFIG[key].flags.includes(arg))
    const arch = ARCH_FLAGS.get(arg)
    if (arg === '--all-platforms') parsed.allPlatforms = true
    else if (/^-[mwl]{2,}$/.test(arg))
      for (const letter of arg.slice(1))
        addOnce(parsed.requestedPlatforms, platformKeys.find((key) => key.startsWith(letter)) ?? 'mac')
    else if (platform) {
      addOnce(parsed.requestedPlatforms, platform)
      // The arguments after a platform's flag are package formats for this platform, as in `--mac dmg zip`.
      while (at + 1 < args.length && !args[at + 1]?.startsWith('-'))
        parsed.platformTargets[platform].push(args[(at += 1)] ?? '')
    } else if (arch) addOnce(parsed.requestedArchs, arch)
    else parsed.sharedArgs.push(arg)
  }
  return parsed
}

/** @param {ParsedArguments} parsed @param {string} hostPlatform @param {string} hostProcessor @returns {Target[]} */
export function resolveBuildMatrix({ allPlatforms, requestedPlatforms, requestedArchs }, hostPlatform, hostProcessor) {
  if (allPlatforms) {
    if (requestedPlatforms.length > 0 || requestedArchs.length > 0)
      throw new Error('[package] --all-platforms cannot be combined with explicit platform or arch flags')
    if (hostPlatform !== 'darwin')
      throw new Error(`[package] --all-platforms is only supported on macOS hosts (current: ${hostPlatform})`)
    return MAC_ALL_PLATFORM_TARGETS
  }
  const host = platformKeys.find((key) => PLATFORM_CONFIG[key].nodePlatform === hostPlatform)
  if (requestedPlatforms.length === 0 && !host) throw new Error(`[package] unsupported host platform: ${hostPlatform}`)
  if (requestedArchs.length === 0 && !SUPPORTED_CLI_ARCHS.includes(hostProcessor))
    throw new Error(`[package] unsupported host architecture for Desktop CLI bundling: ${hostProcessor}`)
  const archs = requestedArchs.length > 0 ? requestedArchs : [hostProcessor]
  const unsupported = archs.filter((arch) => !SUPPORTED_CLI_ARCHS.includes(arch))
  if (unsupported.length > 0)
    throw new Error(
      `[package] unsupported Desktop CLI architecture(s): ${unsupported.join(', ')}. Use --x64 or --arm64.`,
    )
  const platforms = requestedPlatforms.length > 0 || !host ? requestedPlatforms : [host]
  return platforms.flatMap((platform) => archs.map((arch) => ({ platform, arch })))
}

/** @type {Brand} */
export const DEFAULT_DESKTOP_BRAND = {
  appName: 'Dravik',
  appId: 'example.quorvel.desktop',
  protocol: 'quorvel',
  artifactPrefix: 'dravik-desktop',
}

/**
 * Returns the product's name and ids. The application reads the same variables when it runs.
 * @param {NodeJS.ProcessEnv} environment @returns {Brand}
 */
export function resolveDesktopBrand(environment) {
  /** @param {string} name @param {string} otherwise */
  const setting = (name, otherwise) => environment[name]?.trim() || otherwise
  return {
    appName: setting('DESKTOP_APP_NAME', DEFAULT_DESKTOP_BRAND.appName),
    appId: setting('DESKTOP_APP_ID', DEFAULT_DESKTOP_BRAND.appId),
    protocol: setting('DESKTOP_PROTOCOL', DEFAULT_DESKTOP_BRAND.protocol),
    artifactPrefix: setting('DESKTOP_ARTIFACT_PREFIX', DEFAULT_DESKTOP_BRAND.artifactPrefix),
  }
}

/** @param {Target} target */
const channelOf = ({ platform, arch }) => {
  if (platform === 'win' && arch === 'arm64') return 'latest-arm64'
  return platform === 'mac' && arch === 'x64' ? 'latest-x64' : undefined
}

/**
 * Returns the packager's command-line arguments for one target.
 * @param {Target} target @param {ParsedArguments} parsed @param {string | undefined} version
 * @param {{ brand: Brand, disableMacNotarize: boolean, hostPlatform: string, useScopedOutputDir: boolean }} options
 * @returns {string[]}
 */
export function builderArgsForTarget(target, parsed, version, options) {
  const { brand, disableMacNotarize, hostPlatform, useScopedOutputDir } = options
  const { platform, arch } = target
  const { builderFlag } = PLATFORM_CONFIG[platform]
  /** @param {string} system */
  const artifact = (system) => `${brand.artifactPrefix}-\${version}-${system}-\${arch}.\${ext}`
  const named = parsed.platformTargets[platform]
  // The other package formats for Linux can only be built on Linux.
  const kinds = platform === 'linux' && hostPlatform !== 'linux' && named.length === 0 ? ['AppImage'] : named
  const channel = channelOf(target)
  return [
    ...(version ? [`-c.extraMetadata.version=${version}`] : []),
    `-c.productName=${brand.appName}`,
    `-c.appId=${brand.appId}`,
    `-c.mac.artifactName=${artifact('mac')}`,
    `-c.dmg.artifactName=${artifact('mac')}`,
    `-c.linux.artifactName=${artifact('linux')}`,
    `-c.win.artifactName=${artifact('windows')}`,
    ...(disableMacNotarize ? ['-c.mac.notarize=false'] : []),
    builderFlag,
    ...kinds,
    `--${arch}`,
    ...parsed.sharedArgs,
    ...(useScopedOutputDir ? [`-c.directories.output=dist/${platform}-${arch}`] : []),
    ...(channel ? [`-c.publish.channel=${channel}`] : []),
  ]
}

/**
 * Returns the packager's arguments for signing a program again after its fuses were set, which breaks Electron's own
 * signature. Apple Silicon starts no program without a signature. Only macOS can sign, with or without a certificate.
 * @param {Target} target @param {string} hostPlatform
 */
export const signatureArgs = ({ platform }, hostPlatform) =>
  platform === 'mac' && hostPlatform === 'darwin' ? ['-c.electronFuses.resetAdHocDarwinSignature=true'] : []
