/** A tree of translations. Lists can contain texts too. */
export type TextTree = { [key: string]: string | TextTree | (string | TextTree)[] }

/** The texts of one language, by namespace. */
export type Texts = Record<string, TextTree>

const isTree = (value: unknown): value is TextTree =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function addTree(into: TextTree, from: TextTree): void {
  for (const [key, value] of Object.entries(from)) {
    const held = into[key]
    if (isTree(held) && isTree(value)) addTree(held, value)
    else into[key] = isTree(value) ? structuredClone(value) : value
  }
}

/** Merges the translation files of one language by namespace, which is the name of the file's folder. */
export function joinFragments(files: Record<string, TextTree>): Texts {
  const texts: Texts = {}
  for (const [path, tree] of Object.entries(files)) {
    const namespace = path.split('/').at(-2) ?? ''
    addTree((texts[namespace] ??= {}), tree)
  }
  return texts
}
