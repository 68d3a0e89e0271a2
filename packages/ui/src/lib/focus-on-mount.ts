/** Focuses a field as soon as it is rendered. For the `ref` of a field that appears in response to a click. */
export const focusOnMount = (field: HTMLElement | null): void => field?.focus()
