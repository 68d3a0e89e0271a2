import { QRCodeSVG } from 'qrcode.react'
import { useEffect, useEffectEvent, type ReactNode } from 'react'

interface CodePlateProps {
  /** The address that the code leads to. */
  value: string
  size: number
  title?: string
  /** The code has been scanned and only waits for an answer. */
  faded?: boolean
}

/** A code to scan. Cameras need dark on light, in dark mode too. */
export const CodePlate = ({ value, size, title, faded = false }: CodePlateProps) => (
  <div className="mx-auto w-fit rounded-card bg-white p-4" data-scan-code="">
    <QRCodeSVG value={value} size={size} {...(title && { title })} className={faded ? 'opacity-30' : undefined} />
  </div>
)

/** What a scan says while it has no code to show. */
export const ScanText = ({ children, role }: { children: ReactNode; role?: 'alert' | 'status' }) => (
  <p role={role} className="text-center text-pretty text-muted-foreground">
    {children}
  </p>
)

const CLOSE_DELAY_MS = 800

/** Leaves the good news on screen for a moment before the dialog closes. */
export function useCloseAfterSuccess(isSuccess: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (!isSuccess) return undefined
    const timer = setTimeout(() => close(), CLOSE_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isSuccess])
}
