import { Extension, type AnyExtension } from '@tiptap/core'
import type { LiveRef } from '../options.ts'

export interface ResolvedIssue {
  id: string
  identifier: string
}

/** Finds the issue behind an identifier, or nothing. */
export type IssueIdentifierResolver = (identifier: string) => Promise<ResolvedIssue | null> | ResolvedIssue | null

export interface IssueIdentifierAutolinkOptions {
  resolveRef: LiveRef<IssueIdentifierResolver | undefined>
}

// placeholder: typed or pasted issue identifiers become mentions
export function createIssueIdentifierAutolinkExtension(_options: IssueIdentifierAutolinkOptions): AnyExtension {
  return Extension.create({ name: 'issueIdentifierAutolink' })
}
