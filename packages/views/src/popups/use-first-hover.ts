import { useCallback, useState } from 'react'

/**
 * For rows that mount their controls only on the first hover, because a list can have hundreds of rows. `hoverProps` uses
 * `onPointerOver`: React doesn't fire `onPointerEnter` if the element previously under the pointer was unmounted, such as
 * a skeleton.
 */
export function useFirstHover(startsAwake = false) {
  const [isAwake, setAwake] = useState(startsAwake)
  const wake = useCallback(() => setAwake(true), [])
  return { isAwake, wake, hoverProps: isAwake ? undefined : { onPointerOver: wake } }
}
