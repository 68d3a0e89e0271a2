import type { PluginKey } from '@tiptap/pm/state'
import type { SuggestionKeyDownProps, SuggestionProps } from '@tiptap/suggestion'
import type { ComponentType, Ref } from 'react'

/** The functions that a menu's list provides to its popup. */
export interface SuggestionListHandle {
  /** Returns whether the list has handled the key. */
  onKeyDown: (props: SuggestionKeyDownProps) => boolean
}

/** The options of a menu that opens at the caret. */
export interface SuggestionPopupOptions<Item, ListProps extends object> {
  /** The key of the menu's suggestion plugin, needed to close the menu. */
  pluginKey: PluginKey
  component: ComponentType<ListProps & { ref?: Ref<SuggestionListHandle> }>
  getProps: (props: SuggestionProps<Item>) => ListProps
  /** Calls `refresh` when the items change without a new query, such as when data has loaded. Returns a function that unsubscribes. */
  subscribe?: (refresh: () => void) => () => void
  onKeyDown?: (list: SuggestionListHandle, props: SuggestionKeyDownProps) => boolean
  /** Defaults to above the trigger. */
  placement?: 'top-start' | 'bottom-start'
}
