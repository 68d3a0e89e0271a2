/** Shown while files are dragged over a composer. The composer must have a CSS position. */
export const FileDropOverlay = () => (
  <div className="pointer-events-none absolute inset-0 z-10 animate-in rounded-[inherit] border-2 border-dashed border-brand/20 bg-brand/2 fade-in duration-(--duration-fast) motion-reduce:animate-none" />
)
