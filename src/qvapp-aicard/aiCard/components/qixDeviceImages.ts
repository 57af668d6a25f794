/**
 * Builds relative paths to static SVG pictures; all but the badge picture come from one shared
 * folder.
 */
const folder = './static/qix-device'

export const qixDeviceImages = {
  deviceCover: `${folder}/device-cover.svg`,
  connectGesture: `${folder}/connect-gesture.svg`,
  bluetoothStatus: `${folder}/bluetooth-status.svg`,
  searchEmpty: `${folder}/search-empty.svg`,
}
export const unauthorizedImage = `${folder}/unauthorized.svg`
export const badgeImage = './static/qvapp-aicard/badge.svg'
