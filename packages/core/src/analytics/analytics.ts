import { detectShortcutRuntime } from '../shortcuts/shortcut-platform.ts'
import type { AnalyticsClient } from './analytics-client.ts'

type Properties = Record<string, unknown>

export interface CaptureOptions {
  /** Send at once instead of with the next batch, because the page may be about to close. */
  sendInstantly?: boolean
  /** Called once the event has been handed to the client. Never called if the server has no analytics. */
  onCaptured?: () => void
}

export interface AnalyticsOptions {
  key: string
  /** The host that receives events. Empty for the service's default. */
  host?: string
  appVersion?: string
  environment?: string
}

type Environment = 'production' | 'staging' | 'dev'

const EVENT_SCHEMA_VERSION = 2
const MOST_QUEUED = 200

/** Events are queued until the server's configuration tells whether it wants analytics. */
let mode: 'waiting' | 'running' | 'off' = 'waiting'
let client: AnalyticsClient | undefined
let starting: Promise<boolean> | undefined
let superProperties: Properties = {}
let environment: Environment = 'dev'
let userId: string | undefined
let pendingPerson: Properties | undefined
let queue: ((client: AnalyticsClient) => void)[] = []

/** Starts analytics if the server has a project for it. The client's script is loaded only now. */
export function initAnalytics(
  options: AnalyticsOptions,
  loadStart = async () => (await import('./analytics-client.ts')).startAnalyticsClient,
): Promise<boolean> {
  if (typeof window === 'undefined' || !options.key) return Promise.resolve(false)
  if (starting) return starting
  mode = 'waiting'
  const attempt: Promise<boolean> = loadStart().then(
    (start) => {
      // The page may have moved to another server while the script was loading.
      if (starting === attempt) run(start(options.key, options.host ?? ''), options)
      return starting === attempt
    },
    () => false,
  )
  starting = attempt
  return attempt
}

function run(started: AnalyticsClient, { appVersion, environment: announced }: AnalyticsOptions): void {
  environment = normalizeEnvironment(announced)
  superProperties = {
    client_type: detectShortcutRuntime(),
    event_schema_version: EVENT_SCHEMA_VERSION,
    environment,
    is_demo: false,
    ...(appVersion && { app_version: appVersion }),
  }
  client = started
  mode = 'running'
  started.register(superProperties)
  if (userId !== undefined && pendingPerson) started.identify(userId, pendingPerson)
  pendingPerson = undefined
  const waiting = queue
  queue = []
  for (const send of waiting) send(started)
}

/** Drops all queued events and ignores new ones, because the server wants no analytics. */
export function dropAnalytics(): void {
  if (mode === 'running') return
  mode = 'off'
  queue = []
}

/** Stops reporting to the current server, before the page connects to another. */
export function stopAnalytics(): void {
  resetAnalytics()
  client?.stopExceptionAutocapture()
  client = undefined
  starting = undefined
  mode = 'waiting'
}

function normalizeEnvironment(value = ''): Environment {
  const name = value.trim().toLowerCase()
  if (name === 'production' || name === 'prod') return 'production'
  return name === 'staging' || name === 'stage' ? 'staging' : 'dev'
}

/** Sets the signed-in user. */
export function identify(id: string, person: Properties): void {
  userId = id
  if (client) client.identify(id, person)
  else pendingPerson = person
}

/** Forgets the user. */
export function resetAnalytics(): void {
  userId = undefined
  pendingPerson = undefined
  queue = []
  client?.reset()
  client?.register(superProperties)
}

const eventProperties = (given: Properties): Properties => ({
  ...(userId !== undefined && { user_id: userId }),
  event_schema_version: EVENT_SCHEMA_VERSION,
  environment,
  is_demo: false,
  ...given,
})

function sendOrQueue(send: (client: AnalyticsClient) => void): void {
  if (client) send(client)
  else if (mode === 'waiting' && queue.length < MOST_QUEUED) queue.push(send)
}

export function captureEvent(name: string, properties: Properties = {}, options: CaptureOptions = {}): void {
  sendOrQueue((running) => {
    running.capture(name, eventProperties(properties), { send_instantly: options.sendInstantly ?? false })
    options.onCaptured?.()
  })
}

/** Reports an error that the code has caught. The client reports uncaught ones itself. */
export function captureException(error: unknown, properties: Properties = {}): void {
  sendOrQueue((running) => running.captureException(error, eventProperties(properties)))
}

/** Sets properties of the signed-in person. */
export function setPersonProperties(properties: Properties): void {
  sendOrQueue((running) => running.capture('$set', { $set: properties }))
}
