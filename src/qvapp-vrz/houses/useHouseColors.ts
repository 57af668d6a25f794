/*
 * Loads the status colours of the given project, or of the session's current one, when the caller
 * runs `loadColors`. `isLoaded` turns true only on success; a failure is reported rather than
 * thrown, and `colors` keeps what it held before.
 */
import { ref, shallowRef } from 'vue'
import { reportError } from '@/platform/log'
import { getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { customerCenterApi } from '../util/api/customerCenter'
import { estateHouseColors, type HouseColors } from './houseStatus'

/** The project's own status colours. They stay empty when the setting fails to load. */
export function useHouseColors(otherEstateId?: string) {
  const colors = shallowRef<HouseColors>({})
  const isLoaded = ref(false)

  async function loadColors() {
    const { currentEstateId, tenantId } = getSessionUser()
    const estateId = otherEstateId || currentEstateId
    try {
      const { data } = await customerCenterApi.getSystemSetting({ estateId, tenantId })
      colors.value = estateHouseColors(data?.houseColorConfig)
      isLoaded.value = true
    } catch (error) {
      reportError('house colours', error)
    }
  }

  return { colors, isLoaded, loadColors }
}
