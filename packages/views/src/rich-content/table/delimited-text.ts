import { fileExtension, normalizeContentType } from '@quorvel/core/attachments/preview-kind.ts'

/** The possible delimiters. If several occur equally often, the first one wins. */
const CANDIDATES = [',', ';', '\t', '|'] as const
const tabbedTypes = new Set(['text/tab-separated-values', 'text/tsv'])
const BYTE_ORDER_MARK = '\uFEFF'

/** Returns a tab for tab-separated files. Otherwise undefined, because the delimiter has to be detected from the text. */
export const tableDelimiter = (contentType: string, filename: string): '\t' | undefined =>
  fileExtension(filename) === 'tsv' || tabbedTypes.has(normalizeContentType(contentType)) ? '\t' : undefined

/** Detects the delimiter from the first record. Counts all candidates in one pass. */
export function sniffDelimiter(text: string): string {
  const readings = CANDIDATES.map((delimiter) => ({
    delimiter,
    count: 0,
    isQuoted: false,
    isAtFieldStart: true,
    isAfterQuote: false,
    isEscaped: false,
    isWellFormed: true,
    isDone: false,
  }))
  for (let at = text.startsWith(BYTE_ORDER_MARK) ? 1 : 0; at < text.length; at += 1) {
    const sign = text[at]!
    for (const reading of readings) {
      if (reading.isDone) continue
      if (reading.isQuoted) {
        if (reading.isEscaped) reading.isEscaped = false
        else if (sign === '"') {
          reading.isEscaped = text[at + 1] === '"'
          reading.isQuoted = reading.isEscaped
          reading.isAfterQuote = !reading.isEscaped
        }
      } else if (sign === reading.delimiter) {
        reading.count += 1
        reading.isAtFieldStart = true
        reading.isAfterQuote = false
      } else if (sign === '\r' || sign === '\n') reading.isDone = true
      else if (sign === '"' && reading.isAtFieldStart) {
        reading.isQuoted = true
        reading.isAtFieldStart = false
      } else {
        if (sign === '"' || reading.isAfterQuote) reading.isWellFormed = false
        reading.isAtFieldStart = false
      }
    }
    if (readings.every(({ isDone }) => isDone)) break
    if (readings.every(({ isDone, isQuoted }) => isDone || isQuoted)) {
      // Skips quoted text. The loop itself then skips the closing quote.
      const quote = text.indexOf('"', at + 1)
      if (quote < 0) break
      at = quote - 1
    }
  }
  const mostOf = (among: typeof readings) =>
    among.reduce<(typeof readings)[number] | undefined>(
      (best, reading) => (reading.count > (best?.count ?? 0) ? reading : best),
      undefined,
    )
  const best = mostOf(readings.filter(({ isWellFormed, isQuoted }) => isWellFormed && !isQuoted)) ?? mostOf(readings)
  return best?.delimiter ?? ','
}

/** Parses delimited text into records with fields. Never fails: misplaced quotes are interpreted as well as possible. */
export function parseDelimited(text: string, delimiter: string): string[][] {
  const records: string[][] = []
  let record: string[] = []
  let field = ''
  const endRecord = () => {
    record.push(field)
    field = ''
    if (record.length > 1 || record[0] !== '') records.push(record)
    record = []
  }
  let at = text.startsWith(BYTE_ORDER_MARK) ? 1 : 0
  while (at < text.length) {
    const sign = text[at]!
    if (sign === '"' && field === '') {
      at += 1
      for (;;) {
        const quote = text.indexOf('"', at)
        const end = quote < 0 ? text.length : quote
        field += text.slice(at, end)
        at = end + 1
        if (text[at] !== '"' || quote < 0) break
        field += '"'
        at += 1
      }
    } else if (sign === delimiter) {
      record.push(field)
      field = ''
      at += 1
    } else if (sign === '\n' || sign === '\r') {
      endRecord()
      at += sign === '\r' && text[at + 1] === '\n' ? 2 : 1
    } else {
      const from = at
      do at += 1
      while (at < text.length && text[at] !== delimiter && text[at] !== '\n' && text[at] !== '\r')
      field += text.slice(from, at)
    }
  }
  if (field !== '' || record.length > 0) endRecord()
  return records
}

export interface DelimitedTable {
  header: string[]
  /** Rows are padded to the length of the header, unless the table has more than `MAX_PADDED_CELLS`. */
  rows: string[][]
  /** The number of fields in the longest record. */
  columnCount: number
}

/** Limits padding, because a single very long line among many short ones would create billions of empty cells. */
const MAX_PADDED_CELLS = 5_000_000
/** The number of visible columns in a table without padding. */
const MAX_UNPADDED_COLUMNS = 500

export function toTable(records: string[][]): DelimitedTable {
  const columnCount = records.reduce((most, { length }) => Math.max(most, length), 0)
  const [header = [], ...rows] = records
  const isPadded = columnCount * records.length <= MAX_PADDED_CELLS
  const width = isPadded ? columnCount : Math.min(columnCount, MAX_UNPADDED_COLUMNS)
  const pad = (record: string[]) =>
    record.length < width ? [...record, ...Array<string>(width - record.length).fill('')] : record
  return { header: pad(header).slice(0, width), rows: isPadded ? rows.map(pad) : rows, columnCount }
}
