import { useMemo } from 'react'

/** Formats the current time when there is no other. */
function format(locales: Intl.LocalesArgument, options: Intl.DateTimeFormatOptions, time?: number) {
  try {
    return new Intl.DateTimeFormat(locales, options).formatToParts(time)
  } catch {
    // A time zone that this machine doesn't know must not take the page down.
    return undefined
  }
}

/** In which time zone the figures are counted, and when they were last read. */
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
