/** How many more there are than are shown. */
export const RestCount = ({ count }: { count: number }) =>
  count > 0 && <span className="flex-none text-caption text-muted-foreground tabular-nums">+{count}</span>
