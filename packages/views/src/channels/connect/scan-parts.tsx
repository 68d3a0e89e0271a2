import { QRCodeSVG } from 'qrcode.react'
import { useEffect, useEffectEvent, type ReactNode } from 'react'

interface CodePlateProps {
  /** The address to encode. */
  value: string
  size: number
  title?: string
  /** The code was scanned already, and only a confirmation is missing. */
  faded?: boolean
}

/** A QR code. It is dark on white in dark mode too, since many cameras can't read inverted codes. */
export const CodePlate = ({ value, size, title, faded = false }: CodePlateProps) => (
  <div className="mx-auto w-fit rounded-card bg-white p-4" data-scan-code="">
    <QRCodeSVG value={value} size={size} {...(title && { title })} className={faded ? 'opacity-30' : undefined} />
  </div>
)

/** A message beside or in place of the QR code. */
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
