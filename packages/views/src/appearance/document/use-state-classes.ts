import { getShortcutPlatform, getShortcutRuntime } from '@quorvel/core/shortcuts/shortcut-platform.ts'
import { useLayoutEffect } from 'react'

/**
 * Adds classes to the document, so that themes can have different styles for each platform and for windows without the
 * focus.
 */
export function useStateClasses(): void {
  useLayoutEffect(() => {
    const { classList } = document.documentElement
    const platform = getShortcutPlatform()
    const fixed = [`is-${getShortcutRuntime()}`, ...(platform === 'unknown' ? [] : [`mod-${platform}`])]
    const updateFocus = () => classList.toggle('is-focused', document.hasFocus())
    classList.add(...fixed)
    updateFocus()
    window.addEventListener('focus', updateFocus)
    window.addEventListener('blur', updateFocus)
    return () => {
      window.removeEventListener('focus', updateFocus)
      window.removeEventListener('blur', updateFocus)
      classList.remove(...fixed, 'is-focused')
    }
  }, [])
}
