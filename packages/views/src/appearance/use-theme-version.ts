import { useState, useSyncExternalStore } from 'react'
import { readThemeSignature } from './embed-theme.ts'

let version = 0
const listeners = new Set<() => void>()
let stopWatching = () => {}

/** Observes changes of the page's theme. All components share one observer. */
function watchTheme(): () => void {
  let signature = readThemeSignature()
  const check = () => {
    const next = readThemeSignature()
    if (next === signature) return
    signature = next
    version += 1
    for (const listener of listeners) listener()
  }
  const observer = new MutationObserver(check)
  for (const element of [document.documentElement, document.body])
    if (element) observer.observe(element, { attributeFilter: ['class', 'style', 'data-theme'] })
  const scheme = matchMedia('(prefers-color-scheme: dark)')
  scheme.addEventListener('change', check)
  return () => {
    observer.disconnect()
    scheme.removeEventListener('change', check)
  }
}

function subscribe(listener: () => void): () => void {
  if (listeners.size === 0) stopWatching = watchTheme()
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
    if (listeners.size === 0) stopWatching()
  }
}

const current = () => version

/** Returns a number that increases with each change of the page's theme. */
export function useThemeVersion(): number {
  const now = useSyncExternalStore(subscribe, current)
  const [first] = useState(now)
  return now - first
}
