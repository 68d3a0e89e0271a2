import { useEffect } from 'react'
import { toast, type ToasterProps } from 'sonner'
import { Toaster as ProductToaster } from '../components/sonner.tsx'

/**
 * Toasts stay until the test ends. Otherwise a toast could disappear on a busy machine before the test has pressed its
 * button, or appear again in the next test.
 */
export function Toaster(props: ToasterProps) {
  useEffect(() => () => void toast.dismiss(), [])
  return <ProductToaster duration={Infinity} {...props} />
}
