/** Options for the toast after a name was refused. It shows the name for 20 seconds, because the field has already closed. */
export const refusedName = (name: string | undefined) =>
  name === undefined ? {} : { description: name, duration: 20_000 }
