export { PropertiesTab as default } from '../../properties/properties-tab.tsx'
