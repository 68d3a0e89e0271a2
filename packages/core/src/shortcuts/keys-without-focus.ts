const KEY = /^(Arrow(Up|Down)|Page(Up|Down)|Home|End| |Tab)$/
const area = ({ clientWidth, clientHeight }: Element) => clientWidth * clientHeight

/**
 * The browser scrolls around the focused element, and Tab goes on from there. While no element has the focus, such as after
 * a page was opened, this gives it to the page's scroll container until the key is released. Returns a function that stops
 * this.
 */
export function scrollWithoutFocus(): () => void {
  const onKeyDown = ({ key, defaultPrevented }: KeyboardEvent) => {
    if (defaultPrevented || document.activeElement !== document.body || !KEY.test(key)) return
    // The page's own container is larger than those of the sidebar and the floating chat.
    const [scroller] = [...document.querySelectorAll<HTMLElement>('[data-tab-scroll-root]')].toSorted(
      (one, other) => area(other) - area(one),
    )
    if (!scroller) return
    scroller.tabIndex = -1
    scroller.focus({ preventScroll: true })
    const release = () => {
      scroller.blur()
      scroller.removeAttribute('tabindex')
    }
    window.addEventListener('keyup', release, { once: true })
  }
  window.addEventListener('keydown', onKeyDown)
  return () => window.removeEventListener('keydown', onKeyDown)
}
