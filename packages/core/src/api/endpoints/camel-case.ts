type CamelCase<Key> = Key extends `${infer Head}_${infer Tail}` ? `${Head}${Capitalize<CamelCase<Tail>>}` : Key
export type CamelCased<Wire> = { [Key in keyof Wire as CamelCase<Key>]: Wire[Key] }

/** Renames the record's own keys to camelCase, such as `folder_id` to `folderId`. Nested records keep theirs. */
export const camelCased = <Wire extends object>(wire: Wire): CamelCased<Wire> =>
  Object.fromEntries(
    Object.entries(wire).map(([key, value]) => [
      key.replace(/_(\w)/g, (_, first: string) => first.toUpperCase()),
      value,
    ]),
  ) as CamelCased<Wire>
