import type { NodeViewRenderer } from '@tiptap/core'
import { DOMSerializer } from '@tiptap/pm/model'
import { ReactNodeViewRenderer } from '@tiptap/react'
import { Suggestion } from '@tiptap/suggestion'
import { MentionSchema } from '../../schema/mention.ts'
import type { EditorExtensionOptions } from '../options.ts'
import { createMentionSuggestion } from './create-mention-suggestion.ts'
import { MentionView } from './mention-view.tsx'

const things = new Set(['issue', 'project', 'doc'])
const drawChip = ReactNodeViewRenderer(MentionView, { as: 'span' })

/** Mentions of people render as plain elements instead of React components, because a long text can contain hundreds. */
const drawMention: NodeViewRenderer = (props) => {
  const { node } = props
  if (things.has(node.attrs['type'])) return drawChip(props)
  return DOMSerializer.renderSpec(document, node.type.spec.toDOM!(node))
}

/** The node type for mentions, together with the "@" menu. */
export function createMentionExtension({
  queryClient,
  disableMentions = false,
  mentionMode: mode = 'default',
  getMentionContextItems: getContextItems = () => [],
  mentionHideGuests: hideGuests = false,
  mentionHideSquads: hideSquads = false,
}: EditorExtensionOptions): typeof MentionSchema {
  const menu =
    queryClient && !disableMentions
      ? createMentionSuggestion(queryClient, { mode, getContextItems, hideGuests, hideSquads })
      : undefined
  return MentionSchema.extend({
    addNodeView: () => drawMention,
    addProseMirrorPlugins() {
      return menu ? [Suggestion({ editor: this.editor, ...menu })] : []
    },
  }).configure({ HTMLAttributes: { class: 'mention' } })
}
