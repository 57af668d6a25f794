/** Global events, without data, by which the module's pages ask each other to reload. */
export const subAppRefreshEvents = {
  user: 'REFRESH_USER',
  home: 'REFRESH_HOME',
  mine: 'REFRESH_MINE',
  template: 'REFRESH_TEMPLATE',
} as const
type RefreshEvent = (typeof subAppRefreshEvents)[keyof typeof subAppRefreshEvents]
declare module '@/platform/events' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface Events extends Record<RefreshEvent, undefined> {}
}
