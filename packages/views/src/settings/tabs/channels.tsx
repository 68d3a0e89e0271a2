export { ChannelsTab as default } from '../../channels/channels-tab.tsx'
