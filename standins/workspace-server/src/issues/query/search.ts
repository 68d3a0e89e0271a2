import type { Call } from '../../engine/call.ts'
import { all, any, type Condition, sql } from './condition.ts'

/** Trigrams answer from three characters on. Shorter words, common in Chinese, are looked for in each text. */
export function textCondition(index: 'issue_texts' | 'comment_texts', columns: string[], words: string): Condition {
  return all(
    words
      .split(/\s+/)
      .filter(Boolean)
      .map((word) =>
        word.length >= 3
          ? sql(
              `rowid IN (SELECT rowid FROM ${index} WHERE ${index} MATCH ?)`,
              `{${columns.join(' ')}} : "${word.replaceAll('"', '""')}"`,
            )
          : any(columns.map((column) => sql(`instr(${column}, ?) > 0`, word.toLowerCase()))),
      ),
  )
}

/** The title or the description has all words, or it is the issue's identifier. */
export function searchCondition({ workspace }: Call, issue: string, words: string): Condition {
  const text = textCondition('issue_texts', ['title', 'description'], words)
  const [, prefix, number] = /^(?:([a-z][a-z\d]*)-)?(\d+)$/i.exec(words.trim()) ?? []
  const isNumber = number && (!prefix || prefix.toUpperCase() === workspace.issue_prefix)
  return any([
    sql(`${issue}.seq IN (SELECT rowid FROM issue_texts WHERE ${text.sql})`, ...text.values),
    ...(isNumber ? [sql(`${issue}.number = ?`, Number(number))] : []),
  ])
}
