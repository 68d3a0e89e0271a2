const DATA_URL =
  /^data:(?:font\/(?:woff2|woff|ttf|otf)|application\/font-woff2?|image\/(?:png|jpeg|webp|gif|avif|svg\+xml));base64,[A-Za-z\d+/]+={0,2}$/

/** Whether the value is a font or image as a data URL. */
export const isSafeThemeAsset = (value: unknown): value is string => typeof value === 'string' && DATA_URL.test(value)

/** Normalises the path of a file inside a theme. Undefined for a path that leads outside. */
export function themeAssetPath(reference: string): string | undefined {
  const path = reference.trim().replace(/^\.\//, '')
  if (/[\\:]/.test(path)) return undefined
  return path.split('/').some((segment) => ['', '.', '..'].includes(segment)) ? undefined : path
}
