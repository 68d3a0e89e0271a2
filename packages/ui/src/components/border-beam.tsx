/** A light that runs around the edge of the element that holds it. That element is `relative`. */
export const BorderBeam = () => (
  <span aria-hidden data-slot="border-beam" className="border-beam motion-reduce:hidden">
    <span />
  </span>
)
