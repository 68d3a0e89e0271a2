import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import type { SuggestionProps } from '@tiptap/suggestion'
import { arrive, leave } from './panel-motion.ts'
import { placePanel, type PanelSide } from './place-panel.ts'
import { watchOutside } from './watch-outside.ts'

/** The floating element around a menu's list. It stays next to the trigger. */
export class SuggestionPanel {
  readonly #element: HTMLElement
  readonly #stops: (() => void)[]
  #getTrigger: SuggestionProps['clientRect']
  #side: PanelSide
  #isShown = false

  constructor(props: SuggestionProps, list: HTMLElement, preferred: PanelSide, onOutside: () => void) {
    const text = props.editor.view.dom
    this.#element = text.ownerDocument.createElement('div')
    this.#element.className = 'fixed z-50'
    this.#element.append(list)
    // Prevents clicks on the menu from moving the focus out of the text.
    this.#element.addEventListener('mousedown', (event) => event.preventDefault())
    const owner = text.closest(`[${OVERLAY_OWNER}]`)?.getAttribute(OVERLAY_OWNER)
    if (owner) this.#element.setAttribute(OVERLAY_OWNER, owner)
    text.ownerDocument.body.append(this.#element)

    this.#side = preferred
    this.#getTrigger = props.clientRect
    this.#stops = [
      watchOutside(text, this.#element, onOutside),
      // Also called on scrolling, after the first render and whenever the list's size changes.
      props.mount(this.#element, { onPosition: () => this.place() }),
    ]
  }

  follow({ clientRect }: SuggestionProps): void {
    this.#getTrigger = clientRect
    this.place()
  }

  place(): void {
    const { offsetWidth: width, offsetHeight: height, style, ownerDocument } = this.#element
    const { clientWidth, clientHeight } = ownerDocument.documentElement
    if (!this.#getTrigger || height === 0) return
    const trigger = this.#getTrigger() ?? new DOMRect()
    const viewport = { width: clientWidth, height: clientHeight }
    const { side, offset, left, room } = placePanel(trigger, { width, height }, viewport, this.#side)
    this.#side = side
    this.#element.dataset['side'] = side
    style.setProperty('--suggestion-available-height', `${room}px`)
    // Anchored at the edge next to the trigger, so that it grows away from it.
    Object.assign(style, { left: `${left}px`, top: 'auto', bottom: 'auto' })
    style[side === 'top' ? 'bottom' : 'top'] = `${offset}px`
    if (!this.#isShown) arrive(this.#element, side)
    this.#isShown = true
  }

  close(onLeft: () => void): void {
    for (const stop of this.#stops) stop()
    leave(this.#element, this.#side, () => {
      onLeft()
      this.#element.remove()
    })
  }
}
