/*
 * Fills the workspace with one plugin, its two published versions, an installation and two past
 * hook calls. The plugin's pages are put together once when the module loads, from a shared style
 * and a shared connection script. addPlugins then writes the rows in the order in which they
 * depend on each other: the installation needs the id and scopes of the first version, and the
 * calls need the id of the installation. Publishing and the calls run under a clock set back from
 * the given time, so that they appear to have happened earlier.
 */
import { createHash } from 'node:crypto'
import { insert } from '../../engine/write.ts'
import { invocations } from '../../plugins/hooks.ts'
import { installations, type Manifest, type Version, versions } from '../../plugins/installations.ts'
import { nextRuns, readSchedule } from '../../schedules/cron.ts'
import type { Cast } from './cast.ts'

/**
 * In milliseconds. The ages in addPlugins are counted in minutes, so 60 * 24 there means one day.
 */
const minute = 60_000

/** The code that each plugin page needs to connect to the application and send requests. */
const connect = `
  const channel = new MessageChannel()
  const port = channel.port1
  const waiting = new Map()
  port.onmessage = ({ data }) => {
    if (data.kind === 'theme') for (const [name, value] of Object.entries(data.theme)) document.documentElement.style.setProperty(name, value)
    waiting.get(data.id)?.(data)
  }
  const ask = (method, path, body) => new Promise((resolve) => {
    const id = crypto.randomUUID?.() ?? String(Math.random())
    waiting.set(id, resolve)
    port.postMessage({ id, kind: 'action', method, path, body })
  })
  const fit = () => port.postMessage({ id: 'fit', kind: 'ui.resize', height: document.querySelector('main').offsetHeight })
  parent.postMessage({ type: 'quorvel:plugin-surface-connect', version: 2, challenge: location.hash.slice(1) }, '*', [channel.port2])`

/**
 * The colours are variables that the connection script sets when a theme message arrives. Until
 * then the font falls back to sans-serif, and the borders that use --input are not drawn. The
 * transparent background lets the surrounding page show through.
 */
const style = `
  :root { color-scheme: light dark }
  body { margin: 0; font: 13px/1.5 var(--font-sans, sans-serif); color: var(--foreground); background: transparent }
  main { padding: 12px 14px; display: grid; gap: 8px }
  label { display: flex; gap: 8px; align-items: center }
  input[type=text], textarea { font: inherit; color: inherit; background: transparent; border: 1px solid var(--input); border-radius: 6px; padding: 4px 8px }
  button { font: inherit; justify-self: start; border: 1px solid var(--input); border-radius: 6px; padding: 3px 10px; color: inherit; background: transparent }
  small { color: var(--muted-foreground) }`

/**
 * The order matters: main must exist before the scripts look for it, and the connection script
 * must define ask and fit before the page's own script and the observer use them. Both scripts
 * share one scope, so a page must not declare names such as port or ask again. The observer also
 * fires when it starts, which reports the first height without a resize. Content and script are
 * inserted as they are, so neither may contain a closing script tag.
 */
const page = (content: string, script: string) =>
  `<!doctype html><meta charset="utf-8"><style>${style}</style><main>${content}</main><script>${connect}\n${script}\nnew ResizeObserver(fit).observe(document.querySelector('main'))</script>`

/**
 * The page asks which issue it belongs to and shows a text of its own when there is none. The
 * checkboxes and the note are not sent anywhere, so they last only as long as the page.
 */
const panel = page(
  `<strong id="issue">…</strong>
  <label><input type="checkbox"> Gloves and vest packed</label>
  <label><input type="checkbox"> Customer called</label>
  <input type="text" aria-label="Note" placeholder="Note for the visit">`,
  `ask('GET', '/context').then(({ data }) => { document.querySelector('#issue').textContent = data?.issue?.identifier ?? 'No issue' })`,
)
/**
 * The issue is looked up on each click, and its id then forms the path of the comment. A refused
 * request arrives as an ordinary answer with ok unset, so the page shows its error text instead of
 * catching an exception.
 */
const dialog = page(
  `<textarea rows="4" aria-label="Report" placeholder="What happened on site?"></textarea>
  <button>Add as comment</button><small role="status"></small>`,
  `document.querySelector('button').onclick = async () => {
    const { data } = await ask('GET', '/context')
    const content = document.querySelector('textarea').value
    const answer = await ask('POST', '/issues/' + data.issue.id + '/comments', { content })
    document.querySelector('small').textContent = answer.ok ? 'Added' : answer.error
  }`,
)

/**
 * Every day at 06:30 Oslo time, which is 05:30 UTC in winter and 04:30 in summer. The manifest and
 * the past digest call both use it, so the planned time of that call fits the published schedule.
 */
const everyMorning = { cron: '30 6 * * *', timezone: 'Europe/Oslo' }
/**
 * The installation below approves find_visit with a different description and does not list
 * plan_route, so neither tool matches its approved state exactly.
 */
const tools = [
  { name: 'find_visit', description: 'Finds a visit by its customer.' },
  { name: 'plan_route', description: 'Plans the shortest way between visits.' },
]

/**
 * Only the version and the extra scopes differ between calls. The file names of the surfaces must
 * match the keys of files in publish, and the keys in config_schema must match those used in
 * config and secrets of the installation.
 */
const manifest = (version: string, more: string[]): Manifest => ({
  key: 'site-visits',
  name: 'Site visits',
  version,
  description: 'A checklist beside each issue, and reports from the field.',
  author: { name: 'Larkfield Tools' },
  scopes: ['issues:read', 'comments:write', 'net:visits.larkfield.example', ...more],
  config_schema: [
    { key: 'greeting', label: 'Greeting', type: 'text', required: true, placeholder: 'Hello' },
    { key: 'notes', label: 'Notes for the crew', type: 'text', multiline: true },
    { key: 'key', label: 'Access key', type: 'secret', description: 'From the settings of your visit planner.' },
    { key: 'region', label: 'Region', type: 'enum', options: ['North', 'South'] },
    { key: 'radius', label: 'Radius in km', type: 'number' },
    { key: 'weekends', label: 'Visits on weekends', type: 'bool' },
  ],
  contributes: {
    surfaces: [
      { key: 'checklist', type: 'issue_panel', name: 'Checklist', file: 'panel.html' },
      { key: 'report', type: 'modal', name: 'Write visit report', file: 'dialog.html' },
    ],
    hooks: [
      {
        key: 'plan',
        name: 'Plan a visit',
        triggers: ['manual'],
        transport: 'http',
        url: 'https://visits.example/plan',
      },
      {
        key: 'invoice',
        name: 'Send to billing',
        triggers: ['manual'],
        transport: 'http',
        url: 'https://visits.example/practice:fail',
      },
      { key: 'digest', name: 'Morning overview', triggers: ['schedule'], transport: 'http', schedule: everyMorning },
      { key: 'tools', name: 'Visit planner', triggers: ['agent'], transport: 'mcp', tools },
    ],
    resources: [{ key: 'visit-report', type: 'template' }],
  },
})

/** Adds a plugin with all features in two versions. The older one is installed. */
export function addPlugins(cast: Cast, now: Date): void {
  // The versions and the installation are written as mira, who is an owner in people.ts.
  const call = cast.as('mira')
  const { store, workspace } = call
  // Buffer.from encodes the text as UTF-8 first, so characters such as the ellipsis in the panel
  // survive Base64.
  const content = (text: string) => Buffer.from(text).toString('base64')
  const publish = (version: string, more: string[]) => {
    const published = manifest(version, more)
    // The digest is taken from the JSON text of the manifest, so a different version or scope list
    // gives a different digest, and so does another order of keys.
    return insert<Version>(call, versions, {
      workspace_id: workspace.id,
      manifest: published,
      digest: createHash('sha256').update(JSON.stringify(published)).digest('hex'),
      files: { 'panel.html': content(panel), 'dialog.html': content(dialog) },
    })
  }
  // Turns an age in minutes into an ISO time before now. An age of 0 is now itself, and fractions
  // work too.
  const at = (minutes: number) => new Date(now.getTime() - minutes * minute).toISOString()
  // Published 20 days ago. The row is kept because the installation takes its version id and its
  // granted scopes from it.
  const first = store.during({ now: () => at(60 * 24 * 20) }, () => publish('1.2.0', []))
  // Published one day ago with one more scope. The installation stays on the older version, so
  // there is a newer one that asks for members:read, which has not been granted.
  store.during({ now: () => at(60 * 24) }, () => publish('1.3.0', ['members:read']))
  // The access key is of type secret in the schema and therefore goes under secrets and not into
  // config. The optional notes are left out, while the required greeting is set.
  const { id } = insert(call, installations, {
    workspace_id: workspace.id,
    version_id: first.id,
    enabled: true,
    granted_scopes: first.manifest.scopes ?? [],
    config: { greeting: 'Good morning', region: 'North', radius: 40, weekends: false },
    secrets: { key: 'practice' },
    approved_tools: { tools: { find_visit: 'Finds a visit.' } },
  })
  // Looking ahead from one day ago finds the latest morning run instead of the coming one. If now
  // is 10:00 UTC on a summer day, the search starts at 10:00 the day before and finds 04:30 UTC
  // today. The default applies only when the list is empty.
  const [due = at(0)] = nextRuns(readSchedule(everyMorning.cron, everyMorning.timezone), at(60 * 24))
  // In the example above this is 330 minutes.
  const minutesSinceDue = (now.getTime() - Date.parse(due)) / minute
  // One success and one failure, under hook keys that exist in the manifest. Subtracting 0.1
  // minutes places the digest call six seconds after its planned time, so 330 becomes an age of
  // 329.9.
  const recent = [
    { hook_key: 'digest', trigger: 'schedule', status: 'ok', planned_at: due, minutes: minutesSinceDue - 0.1 },
    {
      hook_key: 'invoice',
      trigger: 'manual',
      status: 'failed',
      error: 'The plugin’s server answered 502.',
      minutes: 90,
    },
  ]
  // The age only sets the clock and is taken out so that it is not stored in the row. The spread
  // comes last, so the digest replaces the empty planned_at with its due time, while the manual
  // call keeps null. Only the store is passed here, not the whole call made as mira.
  for (const { minutes, ...made } of recent)
    store.during({ now: () => at(minutes) }, () =>
      insert({ store }, invocations, { parent_id: id, planned_at: null, attempt: 1, ...made }),
    )
}
