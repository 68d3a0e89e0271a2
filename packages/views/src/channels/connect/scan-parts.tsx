import { QRCodeSVG } from 'qrcode.react'
import { useEffect, useEffectEvent, type ReactNode } from 'react'

interface CodePlateProps {
  /** The URL that the QR code contains. */
  value: string
  size: number
  title?: string
  /** True if the code was already scanned and only the confirmation is missing. The code is then less visible. */
  faded?: boolean
}

/** A QR code. It is also dark on white in dark mode, because many cameras can't read inverted codes. */
export const CodePlate = ({ value, size, title, faded = false }: CodePlateProps) => (
  <div className="mx-auto w-fit rounded-card bg-white p-4" data-scan-code="">
    <QRCodeSVG value={value} size={size} {...(title && { title })} className={faded ? 'opacity-30' : undefined} />
  </div>
)

/** A message next to the QR code or instead of it. */
export const ScanText = ({ children, role }: { children: ReactNode; role?: 'alert' | 'status' }) => (
  <p role={role} className="text-center text-pretty text-muted-foreground">
    {children}
  </p>
)

const CLOSE_DELAY_MS = 800

/** Closes the dialog with a delay, so that the success message can be read. */
export function useCloseAfterSuccess(isSuccess: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (!isSuccess) return undefined
    const timer = setTimeout(() => close(), CLOSE_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isSuccess])
}
