/** Adds a listener that runs after those of the page, and only if none of them prevented the event's default action. */
export const afterPage = <Name extends keyof WindowEventMap>(name: Name, work: (event: WindowEventMap[Name]) => void) =>
  addEventListener(
    name,
    () => addEventListener(name, (event) => !event.defaultPrevented && work(event), { once: true }),
    true,
  )
