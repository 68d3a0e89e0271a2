import { focusField } from './focus-field.ts'

/** React also calls the refs when a hidden page is shown again. The person may have typed in another field since. */
const mounted = new WeakSet<HTMLElement>()

/** Focuses a field as soon as it is rendered. For the `ref` of a field that appears in response to a click. */
export function focusOnMount(field: HTMLElement | null): void {
  if (!field || mounted.has(field)) return
  mounted.add(field)
  focusField(field)
}
