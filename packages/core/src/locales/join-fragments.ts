/** A tree of translations. Lists can contain texts too. */
export type TextTree = { [key: string]: string | TextTree | (string | TextTree)[] }

/** The texts of one language, by namespace. */
export type Texts = Record<string, TextTree>

const isTree = (value: unknown): value is TextTree =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Merges two trees of translations. Where both have a text, the second one's is used. The result is a new tree, because
 * the given ones belong to shared modules and must not change.
 */
const mergeTrees = (first: TextTree, second: TextTree): TextTree => {
  const merged = { ...first }
  for (const [key, value] of Object.entries(second)) {
    const held = merged[key]
    merged[key] = isTree(held) && isTree(value) ? mergeTrees(held, value) : value
  }
  return merged
}

/** Merges the translation files of one language by namespace, which is the name of the file's folder. */
export function joinFragments(files: Record<string, TextTree>): Texts {
  const texts: Texts = {}
  for (const [path, tree] of Object.entries(files)) {
    const namespace = path.split('/').at(-2) ?? ''
    texts[namespace] = mergeTrees(texts[namespace] ?? {}, tree)
  }
  return texts
}
