import { spawnSync } from 'node:child_process'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterEach, beforeEach, expect, it } from 'vitest'

/**
 * A temporary checkout with the staging commands, and a fake Go compiler that writes its arguments to the output file.
 */
let root: string
let desktop: string
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'quorvel-staging-'))
  desktop = join(root, 'apps/desktop')
  cpSync(dirname(fileURLToPath(import.meta.url)), join(desktop, 'scripts'), { recursive: true })
  write('bin/go', '#!/bin/sh\n[ "$1" = version ] && exit 0\necho "$GOOS/$GOARCH cgo=$CGO_ENABLED $*" > "$5"\n')
})
afterEach(() => rmSync(root, { recursive: true, force: true }))

function write(path: string, text: string) {
  mkdirSync(dirname(join(root, path)), { recursive: true })
  writeFileSync(join(root, path), text, { mode: 0o755 })
}
function stage(command: string, ...args: string[]) {
  const PATH = [join(root, 'bin'), process.env['PATH']].join(delimiter)
  const env = { ...process.env, PATH, QUORVEL_PRACTICE_TOOL: '' }
  const { status, stderr } = spawnSync(process.execPath, [join(desktop, 'scripts', command), ...args], {
    cwd: tmpdir(),
    env,
    encoding: 'utf8',
  })
  return { status, stderr }
}
const bin = () => join(desktop, 'resources/bin')

it('compiles the tool for the target, and replaces what another target has left', () => {
  mkdirSync(join(root, 'server/cmd/quorvel'), { recursive: true })
  write('apps/desktop/resources/bin/quorvel', 'for another system')
  expect(stage('bundle-cli.mjs', '--target-platform', 'win32', '--target-arch', 'arm64').status).toBe(0)
  expect(readdirSync(bin())).toEqual(['quorvel.exe'])
  const asked = readFileSync(join(bin(), 'quorvel.exe'), 'utf8')
  expect(asked).toMatch(/^windows\/arm64 cgo=0 build -ldflags .*-X main\.buildCommit=.* \.\/cmd\/quorvel$/m)
  expect(statSync(join(bin(), 'quorvel.exe')).mode & 0o777).toBe(0o755)
})

it('takes a prebuilt tool as it lies, and leaves none behind when there is none', () => {
  write('server/bin/linux-amd64/quorvel', 'prebuilt')
  const target = ['--target-platform', 'linux', '--target-arch', 'x64']
  stage('bundle-cli.mjs', ...target)
  expect(readFileSync(join(bin(), 'quorvel'), 'utf8')).toBe('prebuilt')
  rmSync(join(root, 'server'), { recursive: true })
  const { status, stderr } = stage('bundle-cli.mjs', ...target)
  expect([status, existsSync(bin())]).toEqual([0, false])
  expect(stderr).toContain('auto-installing the latest release at runtime')
})

it('packages also when it is started through a symbolic link', () => {
  const link = join(root, 'link')
  symlinkSync(join(desktop, 'scripts'), link)
  const { status, stderr } = spawnSync(process.execPath, [join(link, 'package.mjs'), '--ia32'], { encoding: 'utf8' })
  expect({ status, stderr }).toMatchObject({ status: 1, stderr: expect.stringContaining('unsupported Desktop CLI') })
})

it.each([
  { args: ['--target-platform', 'aix'], error: 'unsupported target platform: aix.' },
  { args: ['--target-arch'], error: 'unsupported target architecture: .' },
])('refuses $args', ({ args, error }) =>
  expect(stage('bundle-cli.mjs', ...args)).toMatchObject({ status: 1, stderr: expect.stringContaining(error) }),
)

it('stages the speech engine of the installed version, or none at all', () => {
  const target = ['--target-platform', 'darwin', '--target-arch', 'arm64']
  const packages = 'apps/desktop/node_modules'
  write(`${packages}/sherpa-onnx-node/package.json`, '{"version":"2.0.0"}')
  write(`${packages}/sherpa-onnx-darwin-arm64/package.json`, '{"version":"2.0.0"}')
  for (const name of ['sherpa-onnx.node', 'libonnxruntime.1.17.1.dylib', 'libx.so.1.17', 'README.md'])
    write(`${packages}/sherpa-onnx-darwin-arm64/${name}`, name)
  const engine = join(desktop, 'resources/voice-engine')
  expect(stage('bundle-voice-engine.mjs', ...target).status).toBe(0)
  expect(readdirSync(engine).toSorted()).toEqual([
    'THIRD_PARTY_NOTICES.txt',
    'libonnxruntime.1.17.1.dylib',
    'libx.so.1.17',
    'sherpa-onnx.node',
  ])
  rmSync(join(root, packages, 'sherpa-onnx-darwin-arm64/sherpa-onnx.node'))
  const failed = stage('bundle-voice-engine.mjs', ...target, '--required')
  expect(failed).toMatchObject({ status: 1, stderr: expect.stringContaining('has no sherpa-onnx.node') })
  expect(existsSync(engine)).toBe(false)
  const unsupported = stage('bundle-voice-engine.mjs', '--target-platform', 'linux', '--target-arch', 'ia32')
  expect(unsupported).toMatchObject({ status: 0, stderr: expect.stringContaining('no speech engine for linux-ia32') })
})
