/**
 * Reads the first of these attributes that an element of HTML has; without one the node's default holds. Servers compile this too, and
 * they know no element.
 */
export const fromAttribute =
  (...names: string[]) =>
  (element: unknown): string | null => {
    const { getAttribute } = element as { getAttribute: (name: string) => string | null }
    return names.map((name) => getAttribute.call(element, name)).find((value) => value !== null) ?? null
  }
