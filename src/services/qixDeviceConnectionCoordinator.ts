/** The app's one way to the recording back panel over Bluetooth. */
import type { ScannedPanel } from '@/platform/backPanel'
import * as bound from './recordingSync/boundPanel'
import * as calibration from './recordingSync/calibration'
import * as scan from './recordingSync/scan'
import { theSync } from './recordingSync/theSync'

export { parseDeviceFileList, type BadgeFileEntry } from './recordingSync/deviceFiles'
export { isSameMac } from './recordingSync/scannedPanel'

/** Without a MAC: new panels. */
export const scanBadges = (targetMac?: string) => scan.scanBadges(theSync(), targetMac)
export const stopPanelScan = () => scan.stopScan(theSync())
export const connectBadge = (panel: ScannedPanel) => scan.connectBadge(theSync(), panel)
export const checkCurrentConnection = (targetMac: string) => scan.checkCurrentConnection(theSync(), targetMac)
export const calibrateBadgeConnection = () => calibration.calibrateBadgeConnection(theSync())
export const refreshBadgeDetails = () => calibration.refreshBadgeDetails(theSync())
export const fetchBoundBadgeMac = () => bound.fetchBoundBadgeMac(theSync())
export const ensureBoundBadgeReady = () => bound.ensureBoundBadgeReady(theSync())
