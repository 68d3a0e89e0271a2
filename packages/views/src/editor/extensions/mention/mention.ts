import type { NodeViewRenderer } from '@tiptap/core'
import { DOMSerializer } from '@tiptap/pm/model'
import { ReactNodeViewRenderer } from '@tiptap/react'
import { Suggestion } from '@tiptap/suggestion'
import { MentionSchema } from '../../schema/mention.ts'
import { limitedView } from '../node-views/component-view.ts'
import type { EditorExtensionOptions } from '../options.ts'
import { createMentionSuggestion } from './create-mention-suggestion.ts'
import { MentionView } from './mention-view.tsx'

const things = new Set(['issue', 'project', 'doc'])
const drawPlain: NodeViewRenderer = ({ node }) => DOMSerializer.renderSpec(document, node.type.spec.toDOM!(node))
const drawChip = limitedView(300, ReactNodeViewRenderer(MentionView, { as: 'span' }), drawPlain)

/** Mentions of people render as plain elements instead of React components, because a long text can contain hundreds. */
const drawMention: NodeViewRenderer = (props) => (things.has(props.node.attrs['type']) ? drawChip : drawPlain)(props)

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
