import { delimiter } from 'node:path'
import { expect, it } from 'vitest'
import {
  builderArgsForTarget,
  envWithLocalBins,
  parsePackageArgs,
  resolveBuildMatrix,
  resolveDesktopBrand,
} from './package.mjs'
import { signatureArgs } from './package-targets.mjs'
import { normalizeGitVersion } from './release-version.mjs'
import applyMacUpdateFloor from './mac-update-floor.mjs'

const matrix = (line: string, host = 'linux', processor = 'x64') => {
  try {
    const targets = resolveBuildMatrix(parsePackageArgs(line.split(' ').filter(Boolean)), host, processor)
    return `packages ${targets.map(({ platform, arch }) => `${platform}-${arch}`).join(' ')}.`
  } catch (error) {
    return String(error)
  }
}

it.each([
  { line: '', host: 'darwin', processor: 'arm64', targets: 'packages mac-arm64.' },
  { line: '-mw --x64', targets: 'packages mac-x64 win-x64.' },
  { line: '--win nsis --mac dmg zip --arm64 --publish never', targets: 'packages win-arm64 mac-arm64.' },
  { line: '--linux --x64 --arm64', targets: 'packages linux-x64 linux-arm64.' },
  { line: '--win --universal', targets: 'unsupported Desktop CLI architecture(s): universal' },
  { line: '--all-platforms', targets: 'only supported on macOS hosts (current: linux)' },
  { line: '--all-platforms --mac', host: 'darwin', targets: 'cannot be combined' },
  { line: '', host: 'freebsd', targets: 'unsupported host platform: freebsd' },
  { line: '', processor: 'ia32', targets: 'unsupported host architecture' },
])('"$line" on $host packages $targets', ({ line, host, processor, targets }) => {
  expect(matrix(line, host, processor)).toContain(targets)
})

it('keeps what is for the packager, and the kinds of each platform apart', () => {
  const parsed = parsePackageArgs(['--win', 'nsis', '--mac', 'dmg', 'zip', '--', '--publish', 'never'])
  expect(parsed.platformTargets).toEqual({ win: ['nsis'], mac: ['dmg', 'zip'], linux: [] })
  expect(parsed.sharedArgs).toEqual(['--', '--publish', 'never'])
})

const options = {
  brand: resolveDesktopBrand({ DESKTOP_ARTIFACT_PREFIX: '  ' }),
  disableMacNotarize: true,
  hostPlatform: 'darwin',
  useScopedOutputDir: false,
}
it.each([
  { platform: 'win', arch: 'arm64', holds: '-c.publish.channel=latest-arm64' },
  { platform: 'mac', arch: 'x64', holds: '-c.publish.channel=latest-x64' },
  { platform: 'linux', arch: 'x64', holds: 'AppImage' },
] as const)('tells the packager $holds for $platform $arch', ({ holds, ...target }) => {
  const args = builderArgsForTarget(target, parsePackageArgs([]), '1.2.3', options)
  expect(args).toContain(holds)
  expect(args).toContain('-c.mac.artifactName=dravik-desktop-${version}-mac-${arch}.${ext}')
  const plain = builderArgsForTarget({ platform: 'win', arch: 'x64' }, parsePackageArgs([]), undefined, options)
  expect(plain.join(' ')).not.toMatch(/channel|version=|directories/)
})

it('signs a program for macOS again where it can', () => {
  const macArgs = (host: string) => signatureArgs({ platform: 'mac', arch: 'arm64' }, host)
  expect(macArgs('darwin')).toEqual(['-c.electronFuses.resetAdHocDarwinSignature=true'])
  expect([macArgs('linux'), signatureArgs({ platform: 'linux', arch: 'x64' }, 'darwin')]).toEqual([[], []])
})

it.each([
  ['v0.1.36', '0.1.36'],
  ['v0.1.35-14-gf1415e96-dirty', '0.1.35-14-gf1415e96-dirty'],
  ['v1.0.0-rc.2\n', '1.0.0-rc.2'],
  ['0123456', '0.0.0-g0123456'],
  ['', undefined],
])('makes of "%s" the version %s', (described, version) => expect(normalizeGitVersion(described)).toBe(version))

it('puts the project’s commands first, under the name that the system has', () => {
  const own = ['/x/apps/desktop/node_modules/.bin', '/x/node_modules/.bin']
  const path = ['/usr/bin', '', own[1], '/bin'].join(delimiter)
  expect(envWithLocalBins({ Path: path }, '/x/apps/desktop')).toEqual({
    Path: [...own, '/usr/bin', '/bin'].join(delimiter),
  })
})

it('keeps macOS 12 from downloading what it can’t start', () => {
  const releaseInfo = { releaseNotes: 'New' }
  for (const [own, config] of [
    [{ releaseInfo }, {}],
    [{}, { releaseInfo }],
  ] as const) {
    const held = { ...own }
    applyMacUpdateFloor({ electronPlatformName: 'darwin', packager: { platformSpecificBuildOptions: held, config } })
    expect(held).toEqual({ releaseInfo: { releaseNotes: 'New', minimumSystemVersion: '22.0.0' } })
  }
  expect(() => applyMacUpdateFloor({ electronPlatformName: 'darwin', packager: {} })).toThrow('minimumSystemVersion')
  applyMacUpdateFloor({ electronPlatformName: 'win32', packager: {} })
})
