/**
 * Returns the URL of an app's logo at the integration service. Empty if the build doesn't configure such a URL. Apps
 * then only have the logo from the catalog.
 */
export function composioToolkitLogoUrl(slug: string, theme?: 'dark'): string {
  const service: string = import.meta.env['VITE_APP_LOGOS'] ?? ''
  return service && `${service}/${encodeURIComponent(slug)}${theme ? `?theme=${theme}` : ''}`
}
