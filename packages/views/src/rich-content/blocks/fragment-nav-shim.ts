import { frameScript } from './frame-script.ts'

/** Browsers block links to fragments in a sandboxed document, so this function scrolls to their targets instead. */
function followFragments(): void {
  document.addEventListener('click', (event) => {
    const { target } = event
    if (event.defaultPrevented || !(target instanceof Element)) return
    const link = target.closest('[href]')?.getAttribute('href')
    if (!link?.startsWith('#') || link === '#') return
    let id
    try {
      id = decodeURIComponent(link.slice(1))
    } catch {
      return
    }
    // If no element has this id, a router inside the document may handle the link.
    const place = document.getElementById(id) ?? document.querySelector(`a[name="${CSS.escape(id)}"]`)
    if (!place) return
    event.preventDefault()
    location.replace(location.href.split('#', 1)[0] + link)
    place.scrollIntoView({ behavior: 'smooth', block: 'start' })
  })
}

const FRAGMENT_NAV_SHIM = frameScript(followFragments)

export const withFragmentNavShim = (html: string): string => html + FRAGMENT_NAV_SHIM
