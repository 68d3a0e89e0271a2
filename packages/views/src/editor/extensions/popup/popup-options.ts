import type { PluginKey } from '@tiptap/pm/state'
import type { SuggestionKeyDownProps, SuggestionProps } from '@tiptap/suggestion'
import type { ComponentType, Ref } from 'react'

/** What a menu's list offers to the popup that holds it. */
export interface SuggestionListHandle {
  /** Whether the list used the key. */
  onKeyDown: (props: SuggestionKeyDownProps) => boolean
}

/** Given once for each menu that opens at the caret. */
export interface SuggestionPopupOptions<Item, ListProps extends object> {
  /** Of the menu's suggestion, to end it. */
  pluginKey: PluginKey
  component: ComponentType<ListProps & { ref?: Ref<SuggestionListHandle> }>
  getProps: (props: SuggestionProps<Item>) => ListProps
  /** For lists that can change while the query stays the same. Answers with the way to unsubscribe. */
  subscribe?: (refresh: () => void) => () => void
  onKeyDown?: (list: SuggestionListHandle, props: SuggestionKeyDownProps) => boolean
  /** Above the trigger unless asked otherwise. */
  placement?: 'top-start' | 'bottom-start'
}
