/*
 * Turns a link's query parameters into one call of `onCreate`, then rewrites the address without
 * them. Both parameters are then null, so the next run of the effect returns early and a reload
 * doesn't open the dialog again.
 */
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useEffect } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { AUTOPILOT_TEMPLATES, type AutopilotTemplate } from '../autopilot-templates.ts'

/** Opens the dialog for a new autopilot if the URL contains "?create=1" or "?template=ID", and removes the parameter. */
export function useCreateFromAddress(onCreate: (template?: AutopilotTemplate) => void): void {
  const { pathname, searchParams, hash, replace } = useNavigation()
  const create = searchParams.get('create')
  const template = searchParams.get('template')
  const latest = useLatest({ pathname, searchParams, hash, replace, onCreate })
  useEffect(() => {
    if (create === null && template === null) return
    const current = latest.current
    // An unknown ID, or "?create=1" alone, finds no template, and the callback gets undefined.
    current.onCreate(AUTOPILOT_TEMPLATES.find(({ id }) => id === template))
    const rest = new URLSearchParams(current.searchParams)
    rest.delete('create')
    rest.delete('template')
    // "?create=1&view=all" becomes "?view=all". When nothing is left, the question mark goes too.
    current.replace(`${current.pathname}${rest.size > 0 ? `?${rest}` : ''}${current.hash}`)
  }, [create, template, latest])
}
