/** Opens another app by its address, or else its store page. */
import { isInstalled, openUrl } from '@/platform/apps'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { systemInfo } from '@/platform/system'

export interface OtherApp {
  /** Its Android package name. */
  pname: string
  /** Its URL scheme. */
  action: string
  iosMarketUrl: string
  androidMarketUrl: string
}

function createAppOpener({ pname, action, iosMarketUrl, androidMarketUrl }: OtherApp) {
  return async ({ schema }: { schema: string }): Promise<void> => {
    const isIos = systemInfo().platform === 'ios'
    // A browser cannot tell what is installed, so it tries the address.
    if (isIos || (await isInstalled({ pname, action }).catch(() => true))) {
      try {
        return await openUrl(schema)
      } catch (error) {
        reportError('Open app', error)
      }
    }
    await openUrl(isIos ? iosMarketUrl : androidMarketUrl).catch(() => showToast('未安装该应用'))
  }
}

const settings = import.meta.env as Record<string, string | undefined>
const siblingPackage = settings.VITE_SIBLING_PACKAGE ?? 'com.vorane.app'

/** `iosAction` is the whole address, as "ivorane://?oppId=1", and serves Android too. */
export const jumpToSiblingApp = ({ iosAction }: { iosAction: string }) =>
  createAppOpener({
    pname: siblingPackage,
    action: iosAction.split('?')[0],
    iosMarketUrl: settings.VITE_SIBLING_IOS_STORE ?? '',
    androidMarketUrl: settings.VITE_SIBLING_ANDROID_STORE ?? `market://details?id=${siblingPackage}`,
  })({ schema: iosAction })
