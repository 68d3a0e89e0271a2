/** Shows how many further items are hidden, such as "+3". */
export const RestCount = ({ count }: { count: number }) =>
  count > 0 && <span className="flex-none text-caption text-muted-foreground tabular-nums">+{count}</span>
