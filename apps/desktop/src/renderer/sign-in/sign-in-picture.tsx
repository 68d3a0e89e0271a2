import { STAR_ARM_ANGLES, starArmPath } from '@quorvel/ui/lib/quorvel-brand.ts'
import { DragStrip } from '@quorvel/views/platform/drag-strip.tsx'

const arm = starArmPath(8)
/** The arm that is drawn in the accent colour. It comes first, so that the others cover it. */
const accentAngle = -45
const angles = [accentAngle, ...STAR_ARM_ANGLES.filter((angle) => angle !== accentAngle)]

/** A decorative star beside the sign-in form. Hidden in narrow windows. */
export const SignInPicture = () => (
  <div
    aria-hidden
    className="relative m-2 ml-0 hidden overflow-hidden rounded-page bg-quorvel-ink min-[56.25rem]:block dark:bg-app-shell"
  >
    <DragStrip />
    <svg
      viewBox="0 0 100 100"
      className="absolute top-1/2 left-1/2 size-120 max-w-[85%] -translate-1/2 fill-[color-mix(in_oklab,var(--quorvel-ink)_88%,var(--quorvel-paper))]"
    >
      {angles.map((angle) => (
        <path
          key={angle}
          d={arm}
          transform={`rotate(${angle} 50 50)`}
          className={
            angle === accentAngle
              ? 'fill-[color-mix(in_oklab,var(--brand)_78%,var(--quorvel-paper))] dark:fill-brand'
              : undefined
          }
        />
      ))}
    </svg>
  </div>
)
