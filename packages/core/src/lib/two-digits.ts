export const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** A time on the 24-hour clock, such as "09:05". */
export const clockTime = (hour: number, minute: number): string => `${twoDigits(hour)}:${twoDigits(minute)}`

/** Formats a duration as minutes and seconds, such as "1:05". */
export const formatElapsed = (seconds: number): string => `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`
