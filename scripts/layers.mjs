import { join, relative } from 'node:path'
import { create as createPieces } from './pieces.mjs'
import { places } from './places.mjs'

/**
 * The allowed imports between packages: core ← ui ← views ← ee ← desktop. `instead` is the advice at the end of the
 * lint message.
 * @type {Record<string, { may: string[], instead: string }>}
 */
export const layers = {
  'packages/core': {
    may: [],
    instead:
      'Core knows no screen: take the value as an argument, or move this file up to packages/ui or packages/views.',
  },
  'packages/ui': {
    may: ['packages/core/src/lib'],
    instead:
      'A control takes values and callbacks: pass them in from packages/views, or move what both need to packages/core/src/lib.',
  },
  'packages/views': {
    may: ['packages/core', 'packages/ui'],
    instead:
      'Move what is shared to packages/ui or packages/core; what only the desktop can do comes in through packages/views/src/platform.',
  },
  'packages/ee': {
    may: ['packages/core', 'packages/ui', 'packages/views'],
    instead: 'Hand it in from apps/desktop/src/renderer.',
  },
  'apps/desktop/src/shared': {
    may: ['packages/core'],
    instead: 'Records and parsers for both sides belong in apps/desktop/src/shared itself.',
  },
  'apps/desktop/src/main': {
    may: ['packages/core', 'apps/desktop/src/shared'],
    instead: 'Main and pages meet in apps/desktop/src/shared and talk through apps/desktop/src/preload.',
  },
  'apps/desktop/src/preload': {
    may: ['apps/desktop/src/shared'],
    instead: 'The bridge stays thin: put records into apps/desktop/src/shared.',
  },
  'apps/desktop/src/renderer': {
    may: ['packages', 'apps/desktop/src/shared'],
    instead: 'Call main through apps/desktop/src/preload; put records into apps/desktop/src/shared.',
  },
  'standins/workspace-server': {
    // Live editing on the server uses the editor's schema.
    may: ['packages/core', 'packages/views/src/editor/schema'],
    instead: 'Put records and schemas that both need into packages/core.',
  },
  'standins/command-line-tool': { may: ['packages/core'], instead: 'Put what both need into packages/core.' },
  'standins/desktop-shell': { may: [], instead: 'The stand-in knows nothing of the application.' },
}

/**
 * The layers inside packages/views: the frame (rail, panels, menus) imports features, and features import the
 * shared folders that all pages use. The reverse is not allowed.
 */
const views = 'packages/views/src'
const ground = ['layout', 'windowing', 'popups', 'pickers', 'modals', 'context-menu', 'navigation', 'platform']
/** An exception, because this table loads each dialog from its feature on first use. */
const dialogTable = `${views}/modals/modals.ts`

/** @param {string} file @param {string} target */
function floorFault(file, target) {
  if (!within(file, [views]) || !within(target, [views]) || file === dialogTable) return undefined
  const [home = '', away = ''] = [file, target].map((path) => path.slice(views.length + 1).split('/')[0])
  if (home === away || ground.includes(away) || away === 'testing') return undefined
  if (ground.includes(home))
    return `${views}/${home} is ground that every feature stands on, so it may not import ${views}/${away}. Take what you need as a prop, move this file to ${views}/${away}, or move what both need to the ground or to packages/core.`
  if (away === 'frame')
    return `Features may not import the frame around them. Move what both need to the feature that owns it, or to ${views}/layout.`
  return undefined
}

const knowElectron = ['apps/desktop/src/main', 'apps/desktop/src/preload', 'standins/desktop-shell']

/** @param {string} path @param {string[]} folders */
const within = (path, folders) => folders.find((folder) => path === folder || path.startsWith(`${folder}/`))
/** @param {string} path */
const packageOf = (path) => /^(apps|packages|standins)\/[^/]+/.exec(path)?.[0]

/**
 * Returns the error message for a forbidden import, or undefined.
 * @param {string} file path relative to the repository
 * @param {string} wanted the import's specifier
 */
function importFault(file, wanted) {
  if (/^electron(\/|$)/.test(wanted)) {
    if (within(file, knowElectron)) return undefined
    return 'Electron is known to main, preload and standins/desktop-shell only. Write a service in apps/desktop/src/main and call it through apps/desktop/src/preload.'
  }
  const [, name, rest = ''] = /^@quorvel\/([^/]+)\/?(.*)/.exec(wanted) ?? []
  if (!name && !wanted.startsWith('.')) return undefined
  const named = name === 'desktop' ? 'apps/desktop' : Object.keys(layers).find((folder) => folder.endsWith(`/${name}`))
  const target = name ? join(named ?? `packages/${name}`, 'src', rest) : join(file, '..', wanted)
  const [home, away] = [packageOf(file), packageOf(target)]
  const own = within(file, Object.keys(layers)) ?? (file.includes('/src/') ? home : undefined)
  if (own && away && !within(target, [own, ...(layers[own]?.may ?? [])]))
    return `${own} may not import ${within(target, Object.keys(layers)) ?? away}. ${layers[own]?.instead ?? 'Its folder has no line in scripts/layers.mjs yet.'}`
  if (!name && home && away && home !== away)
    return `This path leaves its package. Import '${target.replace(/^\w+\/([^/]+)\/(src\/)?/, '@quorvel/$1/')}' instead.`
  return floorFault(file, target)
}

/** @param {any} context @returns {Record<string, (node: any) => void>} */
function create(context) {
  const file = relative(places.root, context.filename).replaceAll('\\', '/')
  const check = (/** @type {any} */ node) => {
    const wanted = (node.source ?? node.arguments?.[0])?.value
    const message = typeof wanted === 'string' && importFault(file, wanted)
    if (message) context.report({ node, message })
  }
  return {
    ImportDeclaration: check,
    ImportExpression: check,
    ExportNamedDeclaration: check,
    ExportAllDeclaration: check,
    TSImportType: check,
    CallExpression: (node) => node.callee.name === 'require' && check(node),
    JSXOpeningElement: (node) => {
      const tag = node.name.name ?? ''
      if (/^[a-z]/.test(tag) && file.startsWith('packages/core/') && !file.includes('.test.'))
        context.report({ node, message: `Core draws nothing: <${tag}> belongs in packages/ui or packages/views.` })
    },
    Program: (node) => {
      if (/\.spec\.\w+$|\.test\.(?!tsx?$)\w+$/.test(file))
        context.report({
          node,
          message: 'No test run finds this name. Use *.test.ts (Node), *.test.tsx or *.browser.test.ts (browser).',
        })
    },
  }
}

export default { meta: { name: 'house' }, rules: { layers: { create }, pieces: { create: createPieces } } }
