/** What the list explains once, after it was refreshed. */
import { getTemplateChange } from '@/api/customerApi'
import { reportError } from '@/platform/log'
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

const path = `${servicePrefixes.DEFAULT}/v2/estate/app/first/operation`

/** true while the user has not seen how a badge is bound. */
const getNfcPopStatus = async (estateId: string): Promise<boolean> => {
  const { data } = await GET<boolean>({ url: path, params: { estateId } })
  return data === true
}

export const saveFirstOperation = (estateId: string) => GET({ url: `${path}/save`, params: { estateId } })

export interface Guide {
  kind: 'template' | 'badge'
  title?: string
  swiperList?: string[]
}

/** The one thing to explain now, if any. A failure is no reason to bother anybody. */
export async function nextGuide(estateId: string): Promise<Guide | undefined> {
  try {
    const { data } = await getTemplateChange()
    if (data?.swiperList?.length) return { kind: 'template', ...data }
    if (await getNfcPopStatus(estateId)) return { kind: 'badge' }
  } catch (error) {
    reportError('guides', error)
  }
  return undefined
}
