/**
 * Reads the first of these attributes that an HTML element has. If there is none, the node's default applies. The
 * parameter isn't typed as `Element`, because servers without DOM types compile this file as well.
 */
export const fromAttribute =
  (...names: string[]) =>
  (element: unknown): string | null => {
    const { getAttribute } = element as { getAttribute: (name: string) => string | null }
    return names.map((name) => getAttribute.call(element, name)).find((value) => value !== null) ?? null
  }
