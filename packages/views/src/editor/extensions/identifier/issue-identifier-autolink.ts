import { Extension, type AnyExtension } from '@tiptap/core'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import type { LiveRef } from '../options.ts'
import { followCandidates, noCandidates, type PendingCandidates } from './identifier-candidates.ts'
import { IdentifierLinker } from './identifier-linker.ts'

export interface ResolvedIssue {
  id: string
  identifier: string
}

/** Finds the issue with an identifier. Returns null if there is none. */
export type IssueIdentifierResolver = (identifier: string) => Promise<ResolvedIssue | null> | ResolvedIssue | null

export interface IssueIdentifierAutolinkOptions {
  resolveRef: LiveRef<IssueIdentifierResolver | undefined>
}

/** Replaces issue identifiers by mentions as they are typed or pasted. Existing text doesn't change. */
export const createIssueIdentifierAutolinkExtension = ({ resolveRef }: IssueIdentifierAutolinkOptions): AnyExtension =>
  Extension.create({
    name: 'issueIdentifierAutolink',
    addProseMirrorPlugins() {
      if (!this.editor.schema.nodes['mention']) return []
      const key = new PluginKey<PendingCandidates>('issueIdentifierAutolink')
      return [
        new Plugin({
          key,
          state: { init: () => noCandidates, apply: followCandidates },
          view: (view) => new IdentifierLinker(view, key, resolveRef),
        }),
      ]
    },
  })
