import { isRecord } from '../lib/is-record.ts'

/** How to reach a gateway that runs the program's agents. */
interface Gateway {
  host?: string
  port?: number
  /** The server returns "***" for a stored token, and keeps the stored one when it receives "***". */
  token?: string
  tls?: boolean
}

export interface OpenclawRuntimeConfig {
  mode?: 'local' | 'gateway'
  modelOverride?: string
  gateway?: Gateway
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''
const hasFields = (record: object) => Object.keys(record).length > 0

function parseGateway(raw: unknown): Gateway {
  if (!isRecord(raw)) return {}
  const { host, port, token, tls } = raw
  return {
    ...(isText(host) && { host }),
    ...(typeof port === 'number' && Number.isFinite(port) && port > 0 && { port }),
    ...(isText(token) && { token }),
    ...(typeof tls === 'boolean' && { tls }),
  }
}

/** Parses an agent's stored `runtime_config` and drops invalid values. */
export function parseOpenclawRuntimeConfig(raw: unknown): OpenclawRuntimeConfig {
  if (!isRecord(raw)) return {}
  const { mode, model_override } = raw
  const modelOverride = typeof model_override === 'string' && model_override.trim()
  const gateway = parseGateway(raw['gateway'])
  return {
    ...((mode === 'local' || mode === 'gateway') && { mode }),
    ...(modelOverride && { modelOverride }),
    ...(hasFields(gateway) && { gateway }),
  }
}

/** Converts a configuration to the form in which it is stored, without empty fields. */
export function serializeOpenclawRuntimeConfig({ mode, modelOverride, gateway = {} }: OpenclawRuntimeConfig) {
  const { host, port, token, tls } = gateway
  const stored = { ...(host && { host }), ...(port && { port }), ...(tls && { tls }), ...(token && { token }) }
  return {
    ...(mode && { mode }),
    ...(modelOverride && { model_override: modelOverride }),
    ...(hasFields(stored) && { gateway: stored }),
  }
}

const comparable = ({ mode, modelOverride, gateway = {} }: OpenclawRuntimeConfig) =>
  JSON.stringify([
    mode ?? 'local',
    modelOverride ?? '',
    gateway.host ?? '',
    gateway.port ?? 0,
    gateway.token ?? '',
    gateway.tls ?? false,
  ])

/** Whether two configurations are equal once defaults are filled in. */
export const openclawRuntimeConfigEquals = (a: OpenclawRuntimeConfig, b: OpenclawRuntimeConfig): boolean =>
  comparable(a) === comparable(b)

/** The configuration as the form edits it. */
export interface OpenclawForm {
  mode: 'local' | 'gateway'
  modelOverride: string
  host: string
  port: string
  token: string
  tls: boolean
  /** A token is stored and the person hasn't edited its field. */
  tokenWasMasked: boolean
}

/** The server sends this in place of a stored token. */
const MASKED_TOKEN = '***'

export function configToForm({
  mode = 'local',
  modelOverride = '',
  gateway = {},
}: OpenclawRuntimeConfig): OpenclawForm {
  const { host = '', port, token = '', tls = false } = gateway
  const tokenWasMasked = token === MASKED_TOKEN
  return {
    mode,
    modelOverride,
    host,
    port: port === undefined ? '' : String(port),
    token: tokenWasMasked ? '' : token,
    tls,
    tokenWasMasked,
  }
}

/** An unedited token is sent back masked, and the server keeps the stored one. */
export function formToConfig(form: OpenclawForm): OpenclawRuntimeConfig {
  const modelOverride = form.modelOverride.trim()
  const host = form.host.trim()
  const port = Number.parseInt(form.port, 10)
  const token = form.token || (form.tokenWasMasked ? MASKED_TOKEN : '')
  const gateway: Gateway = {
    ...(host && { host }),
    ...(port > 0 && { port }),
    ...(form.tls && { tls: true }),
    ...(token && { token }),
  }
  return {
    mode: form.mode,
    ...(modelOverride && { modelOverride }),
    ...(form.mode === 'gateway' && hasFields(gateway) && { gateway }),
  }
}
