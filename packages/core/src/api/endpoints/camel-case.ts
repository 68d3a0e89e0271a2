type CamelCase<Key> = Key extends `${infer Head}_${infer Tail}` ? `${Head}${Capitalize<CamelCase<Tail>>}` : Key
export type CamelCased<Wire> = { [Key in keyof Wire as CamelCase<Key>]: Wire[Key] }

/** A record with its own keys renamed, `folder_id` to `folderId`; the records within it keep theirs. */
export const camelCased = <Wire extends object>(wire: Wire): CamelCased<Wire> =>
  Object.fromEntries(
    Object.entries(wire).map(([key, value]) => [
      key.replace(/_(\w)/g, (_, first: string) => first.toUpperCase()),
      value,
    ]),
  ) as CamelCased<Wire>
