/** The guide for theme authors, in a language. */
export const themeGuideUrl = (locale: string): string =>
  `${import.meta.env['VITE_THEME_GUIDE'] || 'https://quorvel.example/themes'}/${locale}`
