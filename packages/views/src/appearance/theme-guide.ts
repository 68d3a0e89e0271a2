/** Returns the URL of the guide for theme authors in the given language. */
export const themeGuideUrl = (locale: string): string =>
  `${import.meta.env['VITE_THEME_GUIDE'] || 'https://quorvel.example/themes'}/${locale}`
