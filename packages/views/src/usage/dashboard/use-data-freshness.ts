import { useMemo } from 'react'

/** Formats a time. Defaults to the current one. */
function format(locales: Intl.LocalesArgument, options: Intl.DateTimeFormatOptions, time?: number) {
  try {
    return new Intl.DateTimeFormat(locales, options).formatToParts(time)
  } catch {
    // `Intl` throws for a time zone that this system doesn't know.
    return undefined
  }
}

/** Returns texts for the time zone of the numbers and the time at which they were loaded. */
export function useDataFreshness(
  updatedAts: readonly (number | undefined)[],
  viewTZ: string,
  locales?: Intl.LocalesArgument,
): { tzLabel?: string; updatedLabel?: string } {
  const latest = Math.max(0, ...updatedAts.filter((time) => time !== undefined))
  return useMemo(() => {
    const zone = format(locales, { timeZone: viewTZ, timeZoneName: 'shortOffset' })
    const time = latest > 0 && format(locales, { timeZone: viewTZ, hour: '2-digit', minute: '2-digit' }, latest)
    return {
      tzLabel: zone?.find(({ type }) => type === 'timeZoneName')?.value,
      updatedLabel: time ? time.map(({ value }) => value).join('') : undefined,
    }
  }, [latest, viewTZ, locales])
}
