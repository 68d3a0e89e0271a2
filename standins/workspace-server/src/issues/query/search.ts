import type { Call } from '../../engine/call.ts'
import { all, any, type Condition, sql } from './condition.ts'

/**
 * Uses the trigram index for words of at least three characters. Shorter ones, which are common in Chinese, need a
 * search through all texts.
 */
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

/** Matches issues that have all words in the title or description, and the issue with this identifier. */
export function searchCondition({ workspace }: Call, issue: string, words: string): Condition {
  const text = textCondition('issue_texts', ['title', 'description'], words)
  const [, prefix, number] = /^(?:([a-z][a-z\d]*)-)?(\d+)$/i.exec(words.trim()) ?? []
  const isNumber = number && (!prefix || prefix.toUpperCase() === workspace.issue_prefix)
  return any([
    sql(`${issue}.seq IN (SELECT rowid FROM issue_texts WHERE ${text.sql})`, ...text.values),
    ...(isNumber ? [sql(`${issue}.number = ?`, Number(number))] : []),
  ])
}
