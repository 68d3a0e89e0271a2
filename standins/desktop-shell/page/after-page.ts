/** Listens after all listeners that the page has, unless one of them took the event for itself. */
export const afterPage = <Name extends keyof WindowEventMap>(name: Name, work: (event: WindowEventMap[Name]) => void) =>
  addEventListener(
    name,
    () => addEventListener(name, (event) => !event.defaultPrevented && work(event), { once: true }),
    true,
  )
