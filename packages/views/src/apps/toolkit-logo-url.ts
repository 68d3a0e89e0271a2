/**
 * Where the integration service has the logo of an app. Empty in a build that doesn't name the service's address for logos: apps then show
 * the logo of the catalog alone.
 */
export function composioToolkitLogoUrl(slug: string, theme?: 'dark'): string {
  const service: string = import.meta.env['VITE_APP_LOGOS'] ?? ''
  return service && `${service}/${encodeURIComponent(slug)}${theme ? `?theme=${theme}` : ''}`
}
