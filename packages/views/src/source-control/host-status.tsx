/** The connection status beside a code host's name. */
export const HostStatus = ({ tone, label }: { tone: 'success' | 'muted'; label: string }) => (
  <span
    data-tone={tone}
    className="flex flex-none items-center gap-1.5 text-caption text-muted-foreground data-[tone=success]:text-success"
  >
    {tone === 'success' && <span aria-hidden className="size-1.5 rounded-full bg-current" />}
    {label}
  </span>
)
