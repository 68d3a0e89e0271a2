/** Cache keys of pins. Each person has separate pins in each workspace. */
export const pinKeys = {
  all: (ws: string) => ['pins', ws] as const,
  list: (ws: string, userId: string) => ['pins', ws, userId] as const,
}
