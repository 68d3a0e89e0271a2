/*
 * Builds the list of apps that the server offers: a few fixed practice apps, followed by invented
 * ones. The number of apps is kept in the store's counters table, so a new size takes effect at
 * the next call of appCatalog, which rebuilds its held list when the length no longer fits. An
 * invented app depends only on its index, so the same size gives the same apps each time.
 */
import type { Store } from '../engine/store.ts'

interface CatalogApp {
  slug: string
  name: string
  logo: string
  category: string
  curated: boolean
  connect_method: 'oauth' | 'key'
  recommended_scope?: 'team' | 'personal'
}

/** Apps that only exist on this server, for trying out connections, requests and approvals. */
const practiceApps: CatalogApp[] = [
  { slug: 'practice_calendar', name: 'Practice calendar', category: 'Calendar', recommended_scope: 'personal' },
  { slug: 'practice_mail', name: 'Practice mail', category: 'Email', recommended_scope: 'personal' },
  { slug: 'practice_tables', name: 'Practice tables', category: 'Data & Analytics', recommended_scope: 'team' },
].map((app) => ({ ...app, logo: '', curated: true, connect_method: 'oauth' }) as CatalogApp)

/** External services use several names for the same field and have fields of their own, so these differ deliberately. */
const categories = [
  'Productivity & Project Management',
  'task management',
  'Developer Tools & DevOps',
  'CRM',
  'contact management',
  'Communication',
  'team chat',
  'analytics',
  'AI & Machine Learning',
  'artificial intelligence',
  'Document & File Management',
  'accounting',
  'Images & Design',
  'calendar',
  'customer support',
  'Marketing & Social Media',
  'E-Commerce',
  'recruiting',
  'fleet and tour planning',
  'weather',
  '',
]
const firstWords = ['Amber', 'Birch', 'Cobalt', 'Delta', 'Ember', 'Fjord', 'Granite', 'Harbour', 'Indigo', 'Juniper']
const secondWords = ['Board', 'Desk', 'Ledger', 'Post', 'Sheet', 'Signal', 'Stack', 'Studio', 'Track', 'Vault']

/**
 * Index 123 gives "Delta Ledger 2": 123 % 10 picks the first word and 12 % 10 the second. The
 * number appears from index 100 on, where the hundred word pairs start again, and keeps names and
 * slugs unique.
 */
function inventedApp(index: number): CatalogApp {
  const round = Math.floor(index / 100)
  const words = [firstWords[index % 10], secondWords[Math.floor(index / 10) % 10], round > 0 && String(round + 1)]
  const name = words.filter(Boolean).join(' ')
  // Steps of 5 through the 21 categories reach each one before any repeats. Indexes 2, 5, 8 and so
  // on get no recommended scope.
  return {
    slug: name.toLowerCase().replaceAll(' ', '_'),
    name,
    logo: '',
    category: categories[(index * 5) % categories.length] ?? '',
    curated: index % 6 === 0,
    connect_method: index % 4 === 0 ? 'key' : 'oauth',
    ...(index % 3 !== 2 && { recommended_scope: index % 3 === 0 ? 'team' : 'personal' }),
  }
}

const COUNTER = 'app_catalog'

export const setCatalogSize = (store: Store, count: number): void =>
  void store.db.run('INSERT OR REPLACE INTO counters (name, value) VALUES (?, ?)', [COUNTER, count])

/**
 * Shared by all stores in the process. Comparing the length is enough, because the content depends
 * on the size alone.
 */
let held: CatalogApp[] = []

export function appCatalog(store: Store): CatalogApp[] {
  // Without a counter the size is 120: 3 practice apps and 117 invented ones.
  const size = store.db.get<{ value: number }>('SELECT value FROM counters WHERE name = ?', [COUNTER])?.value ?? 120
  if (held.length !== size)
    held = [...practiceApps, ...Array.from({ length: size - practiceApps.length }, (_, index) => inventedApp(index))]
  return held
}

export const isInCatalog = (store: Store, slug: unknown): slug is string =>
  appCatalog(store).some((app) => app.slug === slug)
