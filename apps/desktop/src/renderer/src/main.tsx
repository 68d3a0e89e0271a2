import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { createRoot } from 'react-dom/client'
import './app.css'
import { App } from './app.tsx'

const locale = 'en'
const texts = await loadTexts(locale)
createRoot(document.getElementById('root')!).render(<App locale={locale} texts={texts} />)
