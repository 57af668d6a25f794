import { AppConfig } from '@/config/baseUrl'

/** What may be typed into the hidden dialog of the about page; nothing where real customers are. */
export const debugRoutes: Readonly<Record<string, string>> =
  AppConfig.env === 'prod'
    ? {}
    : {
        app: '/qv-base/pages/devPage/index',
        storage: '/qv-base/pages/devPage/subIndex',
        pages: '/qv-base/pages/devPage/threeIndex',
      }
