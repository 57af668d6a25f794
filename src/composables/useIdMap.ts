import { reactive } from 'vue'
import type { CustomerRecord } from '@/api/customerApi'
import { showToast } from '@/platform/dialogs'
import { listOf } from '@/qv-base/http/dataOf'

const keyOf: Record<string, string> = { panke: 'PANKE', aivoice: 'AI_VOICE' }

/** A customer's ids in the other services: "AI_VOICE", "PANKE", "third" and what else the record names. */
export function useIdMap() {
  const ids = reactive<Record<string, string>>({ PANKE: '', AI_VOICE: '' })

  /** Merges the record's ids into the known ones. */
  function generateIdMap(mappingList: CustomerRecord['mappingList'] = []) {
    for (const { trace, bid } of listOf(mappingList)) ids[keyOf[trace] ?? trace] = String(bid ?? '')
  }

  /** Returns null and shows `message` when the id is missing. */
  function checkId(key: string, message = ''): string | null {
    if (ids[key]) return ids[key]
    if (message) showToast(message)
    return null
  }
  return { ids, generateIdMap, checkId }
}
