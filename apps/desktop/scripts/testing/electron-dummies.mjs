import { mkdirSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'

/**
 * Creates fake Electron executables for packaging tests, which can't download the real ones. The packager renames them,
 * edits their metadata and sets their fuses, and tests check the result. They can't be started.
 */

/**
 * The fuses that the packager searches for in each executable: a marker, the version, the number of fuses and their
 * states.
 */
function fuseWire(/** @type {NodeJS.Require} */ load) {
  const { SENTINEL } = load('@electron/fuses/dist/constants.js')
  return Buffer.concat([Buffer.from(SENTINEL), Buffer.from([1, 9]), Buffer.from('000000000')])
}

/** @param {Record<string, string>} values */
const propertyList = (values) => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0"><dict>${Object.entries(values)
  .map(([key, value]) => `<key>${key}</key><string>${value}</string>`)
  .join('')}</dict></plist>`

/** @param {string} folder @param {Buffer} wire */
function makeMacDummy(folder, wire) {
  /** @param {string} app @param {string} name */
  const bundle = (app, name) => {
    mkdirSync(join(app, 'Contents/MacOS'), { recursive: true })
    writeFileSync(join(app, 'Contents/MacOS', name), wire)
    writeFileSync(
      join(app, 'Contents/Info.plist'),
      propertyList({ CFBundleExecutable: name, CFBundleName: name, CFBundleIdentifier: 'example.dummy' }),
    )
  }
  const app = join(folder, 'Electron.app')
  bundle(app, 'Electron')
  mkdirSync(join(app, 'Contents/Resources'), { recursive: true })
  const framework = join(app, 'Contents/Frameworks/Electron Framework.framework')
  mkdirSync(join(framework, 'Resources'), { recursive: true })
  writeFileSync(join(framework, 'Electron Framework'), wire)
  bundle(join(app, 'Contents/Frameworks/Electron Helper.app'), 'Electron Helper')
}

/** @param {string} folder @param {Buffer} wire @param {NodeJS.Require} load */
function makeWindowsDummy(folder, wire, load) {
  const { NtExecutable, NtExecutableResource, Resource } = load('resedit')
  const program = NtExecutable.createEmpty(false, false)
  const resources = NtExecutableResource.from(program)
  Resource.VersionInfo.create({
    lang: 1033,
    fixedInfo: {},
    strings: [{ lang: 1033, codepage: 1200, values: { ProductName: 'Electron' } }],
  }).outputToResourceEntries(resources.entries)
  resources.entries.push({ type: 10, id: 1, lang: 1033, codepage: 1200, bin: new Uint8Array(wire).buffer })
  resources.outputResource(program)
  writeFileSync(join(folder, 'electron.exe'), Buffer.from(program.generate()))
}

/**
 * @param {string} folder @param {'linux' | 'mac' | 'win'} platform
 * @param {string} packagerFolder Where the packager's packages are installed.
 */
export function makeElectronDummy(folder, platform, packagerFolder) {
  const load = createRequire(join(packagerFolder, 'package.json'))
  const wire = fuseWire(load)
  mkdirSync(folder, { recursive: true })
  if (platform === 'mac') makeMacDummy(folder, wire)
  else if (platform === 'win') makeWindowsDummy(folder, wire, load)
  else writeFileSync(join(folder, 'electron'), wire, { mode: 0o755 })
}
