/*
 * Wraps Base UI's collapsible and animates the panel's height, clipping its content until the
 * panel has settled. The panel's ref callback starts a watcher on the inline style, which sets
 * `data-settled`, and the class names read that attribute to decide on clipping.
 */
import { Collapsible as Base } from '@base-ui/react/collapsible'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useCallback, type Ref } from 'react'
import { giveRef } from '../lib/give-ref.ts'
import type { PlainClass } from '../lib/plain-class.ts'

const height = '--collapsible-panel-height'

/** Sets `data-settled` on an open panel after its animation. Only then may its content overflow. */
export function observeSettled(panel: HTMLElement): () => void {
  // Only the exact value `auto` counts as settled. A measured height such as `240px` removes the
  // mark, so clipping starts again.
  const mark = () => panel.toggleAttribute('data-settled', panel.style.getPropertyValue(height) === 'auto')
  // The observer reports later changes only, so the state at the time of attaching has to be read
  // here.
  mark()
  const observer = new MutationObserver(mark)
  observer.observe(panel, { attributes: true, attributeFilter: ['style'] })
  return () => observer.disconnect()
}

export function Collapsible(props: Base.Root.Props) {
  return <Base.Root data-slot="collapsible" {...props} />
}

export function CollapsibleTrigger(props: Base.Trigger.Props) {
  return <Base.Trigger data-slot="collapsible-trigger" data-trigger="collapsible" {...props} />
}

export interface CollapsibleContentProps extends PlainClass<Base.Panel.Props> {
  ref?: Ref<HTMLDivElement>
}

export function CollapsibleContent({ className, ref, render, ...props }: CollapsibleContentProps) {
  // The callback is stable while `ref` is the same. A new function on each render would make React
  // detach and reattach the panel, restarting the observer each time.
  const attach = useCallback(
    (panel: HTMLDivElement | null) => {
      if (!panel) return undefined
      const release = giveRef(ref, panel)
      const stop = observeSettled(panel)
      return () => {
        stop()
        release()
      }
    },
    [ref],
  )
  // The default `render` makes the panel inert while it closes, so its content can't take focus
  // during the animation. A caller's own `render` replaces this.
  return (
    <Base.Panel
      ref={attach}
      data-slot="collapsible-content"
      className={cn(
        'h-(--collapsible-panel-height) transition-[height,opacity] duration-180 ease-out not-data-settled:overflow-clip',
        'data-starting-style:h-0 data-starting-style:opacity-0 data-ending-style:h-0 data-ending-style:opacity-0',
        'motion-reduce:transition-none',
        className,
      )}
      render={
        render ??
        ((marks, { transitionStatus }) => <div {...marks} inert={marks.inert || transitionStatus === 'ending'} />)
      }
      {...props}
    />
  )
}
