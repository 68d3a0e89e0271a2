import { ReactRenderer } from '@tiptap/react'
import { exitSuggestion, type SuggestionKeyDownProps, type SuggestionProps } from '@tiptap/suggestion'
import type { ComponentType } from 'react'
import type { SuggestionListHandle, SuggestionPopupOptions } from './popup-options.ts'
import { SuggestionPanel } from './suggestion-panel.ts'

/** A popup, from typing the trigger until the menu closes. */
interface OpenPopup {
  list: ReactRenderer<SuggestionListHandle>
  panel: SuggestionPanel
  unsubscribe: (() => void) | undefined
}

/** Shows a menu's list next to the trigger and forwards key events to it. */
export function createSuggestionPopupRender<Item, ListProps extends object>({
  pluginKey,
  component,
  getProps,
  subscribe,
  onKeyDown = (list, props) => list.onKeyDown(props),
  placement = 'top-start',
}: SuggestionPopupOptions<Item, ListProps>) {
  return () => {
    let latest: SuggestionProps<Item> | undefined
    let popup: OpenPopup | undefined
    /** After Escape, the menu stays closed until a new trigger is typed. */
    let isDismissed = false

    const open = (props: SuggestionProps<Item>): OpenPopup => {
      const { editor } = props
      const list = new ReactRenderer<SuggestionListHandle>(component as ComponentType, {
        editor,
        props: getProps(props),
      })
      const side = placement === 'top-start' ? 'top' : 'bottom'
      const panel = new SuggestionPanel(props, list.element, side, () => exitSuggestion(editor.view, pluginKey))
      return { list, panel, unsubscribe: subscribe?.(draw) }
    }
    const draw = () => {
      if (!latest || !popup) return
      popup.list.updateProps(getProps(latest))
      popup.panel.follow(latest)
    }
    const show = (props: SuggestionProps<Item>) => {
      // The items follow before the next paint, so don't render an empty list first.
      if (props.loading || isDismissed) return
      latest = props
      if (popup) draw()
      else popup = open(props)
    }
    const close = () => {
      const closing = popup
      popup = latest = undefined
      closing?.unsubscribe?.()
      closing?.panel.close(() => closing.list.destroy())
    }

    return {
      onStart(props: SuggestionProps<Item>) {
        isDismissed = false
        show(props)
      },
      onUpdate: show,
      onExit: close,
      onKeyDown(props: SuggestionKeyDownProps): boolean {
        const { event } = props
        if (event.key === 'Escape' || event.key === 'Esc') {
          event.preventDefault()
          // Prevents Escape from closing a surrounding dialog.
          event.stopPropagation()
          isDismissed = true
          close()
          return true
        }
        return popup?.list.ref ? onKeyDown(popup.list.ref, props) : false
      },
    }
  }
}
