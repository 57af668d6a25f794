/** Global events, without data, by which the module's pages ask each other to reload. */
export const subAppRefreshEvents = {
  user: 'REFRESH_USER',
  home: 'REFRESH_HOME',
  mine: 'REFRESH_MINE',
  template: 'REFRESH_TEMPLATE',
} as const
