import { useCallback, useLayoutEffect, useRef } from 'react'

export const BACKDROP_ELEMENT_ID = 'quorvel-backdrop'

export interface BackdropState {
  /** The number of the latest change. An image that loads late is ignored if its number is lower. */
  request: number
  wanted: string | null
}

function removeBackdrop() {
  document.documentElement.removeAttribute('data-backdrop')
  document.getElementById(BACKDROP_ELEMENT_ID)?.remove()
}

function createLayer(): HTMLElement {
  const layer = Object.assign(document.createElement('div'), { id: BACKDROP_ELEMENT_ID, ariaHidden: 'true' })
  layer.style.cssText = 'position: fixed; inset: 0; z-index: -1; pointer-events: none'
  const picture = document.createElement('div')
  picture.style.cssText = 'width: 100%; height: 100%'
  layer.append(picture)
  document.body.prepend(layer)
  return layer
}

/** Loads all images of a CSS `background`. Errors are ignored, because CSS also omits images that can't be loaded. */
async function loadImages(background: string): Promise<void> {
  const addresses = [...background.matchAll(/url\(\s*(["']?)(.*?)\1\s*\)/g)].map(([, , address = '']) => address)
  await Promise.allSettled(addresses.map((src) => Object.assign(new Image(), { src }).decode()))
}

/**
 * Shows the theme's background image behind the window. The previous image stays visible until the new one has loaded.
 */
export async function syncBackdrop(state: BackdropState, read: (variable: string) => string): Promise<void> {
  const value = read('--backdrop').trim()
  if (value === '' || value === 'none') {
    removeBackdrop()
    return
  }
  document.documentElement.setAttribute('data-backdrop', '')
  let layer = document.getElementById(BACKDROP_ELEMENT_ID)
  if (!layer) {
    layer = createLayer()
    state.wanted = null
  }
  if (state.wanted === value) return
  state.wanted = value
  const request = ++state.request
  await loadImages(value)
  const picture = layer.firstElementChild as HTMLElement
  if (state.request === request && picture.isConnected) picture.style.background = value
}

/**
 * Updates the background image when the colour mode changes. Also call the returned function after each change of the
 * theme's style sheet.
 */
export function useBackdrop(): () => void {
  const state = useRef<BackdropState>({ request: 0, wanted: null })
  const sync = useCallback(() => {
    const style = getComputedStyle(document.documentElement)
    void syncBackdrop(state.current, (variable) => style.getPropertyValue(variable))
  }, [])
  useLayoutEffect(() => {
    const observer = new MutationObserver(sync)
    observer.observe(document.documentElement, { attributeFilter: ['class'] })
    return () => {
      observer.disconnect()
      removeBackdrop()
    }
  }, [sync])
  return sync
}
