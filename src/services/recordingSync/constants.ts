/** What may be tuned in the way of a recording from the panel to the server. Times in ms, sizes in bytes. */

export const PART_SIZE = 5 * 1024 * 1024
/** A single part would leave the line idle while the server stores it. */
export const PARTS_UNDER_WAY = 3

export const FILE_LIST_TIMEOUT = 10_000
/** After a failed query the panel gets a rest before it is asked again. */
export const FILE_LIST_COOLDOWN = 3_000
/** Before each query when the app comes back: a recording that has just ended may be listed a little later. */
export const FILE_LIST_RETRY_DELAYS: readonly number[] = [0, 2_000, 5_000]
/** A panel lists a recording before it has written the end of it: its size counts once it stays the same so long. */
export const FILE_SETTLE_MS = 2_000

/** So long the panel's library may still report a recording after the notice of its end. */
export const RECORDING_END_LAG = 5_000

/** Joining the panel's hotspot takes up to 30 s in which nothing moves. */
export const TRANSFER_STALL_TIMEOUT = 45_000
export const STOP_TIMEOUT = 15_000
export const DELETE_TIMEOUT = 120_000
export const SCAN_TIMEOUT = 15_000
export const DETAIL_TIMEOUT = 2_500
/** For calls that the panel's library should answer at once. */
export const CALL_TIMEOUT = 15_000
/** Signing out and switching projects wait no longer for the work that they end. */
export const CLEARING_TIMEOUT = 3_000

export const BLE_RETRY_DELAYS: readonly number[] = [5_000, 15_000, 45_000]
export const FOREGROUND_RETRY_DELAYS: readonly number[] = [5_000, 15_000, 45_000]

export const CHANNEL_SETTLE_MS = 1_500
export const WIFI_RETRIES = 2
/** How long callbacks of a Wi-Fi request whose end nobody confirmed may still arrive. */
export const WIFI_QUARANTINE_MS = 5_000
export const WIFI_LEAVE_MS = 1_000
export const MANUAL_SWITCH_SETTLE_MS = 800
export const NETWORK_PROBE_INTERVAL = 3_000

/** The phone never joined the panel's hotspot. */
export const WIFI_JOIN_FAILURE_CODES: readonly string[] = ['WIFI_JOIN_FAILED', 'WIFI_JOIN_TIMEOUT']
export const RETRYABLE_WIFI_ERRORS: readonly string[] = [
  'WIFI_TRANSFER_RESPONSE_TIMEOUT',
  'WIFI_TRANSFER_FAILED',
  'WIFI_TRANSFER_BROKEN',
  'WIFI_CONNECT_STOPPED',
  'DOWNLOAD_FILE_FAILED',
]
