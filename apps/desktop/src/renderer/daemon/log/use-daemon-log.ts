import { onceAFrame } from '@quorvel/core/lib/once-a-frame.ts'
import { toggledInSet } from '@quorvel/core/lib/toggled.ts'
import { useCallback, useEffect, useRef, useState } from 'react'
import { appendLines } from './log-items.ts'
import { type ParsedLogLine, parseLogLine } from './parse-log-line.ts'

const none: ReadonlySet<number> = new Set()

/** A set of ids that can be toggled. */
function useToggledIds() {
  const [ids, setIds] = useState(none)
  const toggle = useCallback((id: number) => setIds((held) => toggledInSet(held, id)), [])
  const clear = useCallback(() => setIds(none), [])
  return { ids, toggle, clear }
}

/** Reads the daemon's log while the viewer is open, and stores which lines are expanded. */
export function useDaemonLog(isOpen: boolean) {
  const [lines, setLines] = useState<ParsedLogLine[]>([])
  const { ids: expandedFields, toggle: toggleFields, clear: clearFields } = useToggledIds()
  const { ids: expandedGroups, toggle: toggleGroup, clear: clearGroups } = useToggledIds()
  const arrived = useRef<ParsedLogLine[]>([])

  const clear = useCallback(() => {
    arrived.current = []
    setLines([])
    clearFields()
    clearGroups()
  }, [clearFields, clearGroups])

  useEffect(() => {
    const { daemonAPI } = window
    if (!isOpen || !daemonAPI) return undefined
    clear()
    let lastId = 0
    // Thousands of lines can arrive at once, so they are added together once per frame.
    const frame = onceAFrame(() => {
      const more = arrived.current
      arrived.current = []
      if (more.length > 0) setLines((held) => appendLines(held, more))
    })
    const unsubscribe = daemonAPI.onLogLine((line) => {
      arrived.current.push(parseLogLine(line, (lastId += 1)))
      frame.ask()
    })
    daemonAPI.startLogStream()
    return () => {
      unsubscribe()
      frame.cancel()
      daemonAPI.stopLogStream()
    }
  }, [isOpen, clear])

  return { lines, clear, expandedFields, toggleFields, expandedGroups, toggleGroup }
}
