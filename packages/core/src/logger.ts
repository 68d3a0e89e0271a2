/**
 * Provides loggers with four levels, either writing to the console under a namespace or discarding
 * everything.
 */
export interface Logger {
  debug(message: string, ...more: unknown[]): void
  info(message: string, ...more: unknown[]): void
  warn(message: string, ...more: unknown[]): void
  error(message: string, ...more: unknown[]): void
}

/**
 * `channel` is the console method to call. Debug messages go through `console.log`.
 */
const levels = {
  debug: { channel: 'log', style: 'color:#888' },
  info: { channel: 'info', style: 'color:#2196F3' },
  warn: { channel: 'warn', style: 'color:#FF9800' },
  error: { channel: 'error', style: 'color:#F44336;font-weight:bold' },
} as const

/** Writes to the developer console under a name. Every level is written; the console itself filters. */
export function createLogger(namespace: string): Logger {
  const writer = (level: keyof typeof levels) => {
    const { channel, style } = levels[level]
    return (message: string, ...more: unknown[]) => {
      // Cuts `08:15:30.123` out of the ISO string, so the time is in UTC.
      const timeOfDay = new Date().toISOString().slice(11, 23)
      // `%c` applies the style to the prefix. The message is a separate argument, so a `%` in it
      // isn't read as a format.
      console[channel](`%c${timeOfDay} [${namespace}]`, style, message, ...more)
    }
  }
  return { debug: writer('debug'), info: writer('info'), warn: writer('warn'), error: writer('error') }
}

const nothing = () => {}

export const noopLogger: Logger = { debug: nothing, info: nothing, warn: nothing, error: nothing }
