/**
 * The address of an app's logo at the integration service. Empty when the build doesn't configure one; apps then only use the logo from the
 * catalog.
 */
export function composioToolkitLogoUrl(slug: string, theme?: 'dark'): string {
  const service: string = import.meta.env['VITE_APP_LOGOS'] ?? ''
  return service && `${service}/${encodeURIComponent(slug)}${theme ? `?theme=${theme}` : ''}`
}
