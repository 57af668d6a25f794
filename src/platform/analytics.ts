import { facility } from './phone'

/** The usage plug-in. A browser has none: what it is told stands in the simulated phone's log and goes nowhere. */
export const analytics = facility('analytics', {
  setCustomDomain(_host: string): void {},
  preInit(_key: string, _channel: string, _type: number, _secret: string): void {},
  init(_key: string, _channel: string, _type: number, _secret: string): void {},
  setLogEnabled(_on: boolean): void {},
  onProfileSignIn(_userId: string, _tenantId: string): void {},
  /** `data` is a JSON text. */
  onEventObject(_name: string, _data: string): void {},
  onPageStart(_name: string): void {},
  onPageEnd(_name: string): void {},
  setPageProperty(_name: string, _properties: Record<string, unknown>): void {},
})
