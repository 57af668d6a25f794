/** The pictures of the first-use guides, and the flag that says that each was shown. */
import { persistPrefix } from '@/constants/storage'

/** A picture with a place of its own; the others fill the screen. */
export interface PlacedPicture {
  url: string
  width: string
  height: string
  top?: string
  bottom?: string
  marginTop?: string
  marginBottom?: string
  hideMask?: boolean
}

export interface Guide {
  storageKey: string
  list: (string | PlacedPicture)[]
}

const crm = '/vazaviv/crm/iVorane'
const vorane = '/vazaviv/vorane'

const below = (name: string, height: string, bottom: string): PlacedPicture => ({
  url: `${vorane}/${name}.webp`,
  width: '100vw',
  height,
  bottom,
  marginBottom: '-24px',
})

const above = (name: string, height: string, top: string, marginTop: string): PlacedPicture => ({
  url: `${vorane}/${name}.webp`,
  width: '100vw',
  height,
  top,
  marginTop,
})

/** Paths on the static-file host. */
const pictures = {
  customer: [`${vorane}/iVorane/Frame_1410081101@2x.png`],
  tempGroupTopGuide: [`${crm}/Frame12@2x.png`],
  customerDetailGuide: [`${crm}/Frame8@2x.png`],
  aiListGuide: [`${crm}/Frame9@2x.png`],
  tempGroupGuide: [`${crm}/Frame10@2x.png`, `${crm}/Frame11@2x.png`],
  selectPopGuide: [`${crm}/Frame13@2x.png`],
  aiLibraryGuide: [`${crm}/resource-guide.png`],
  pinTopGuide: [`${vorane}/iVorane/Frame_1410081102@2x.png`],
  customerDetailGuideV432: [
    { ...above('customer-v4.3.2_1', '109.6vw', '0px', '-22px'), hideMask: true },
    below('customer-v432_2', '127.73vw', '30vw'),
    below('customer-v432_3', '64.27vw', '0px'),
  ],
  customerListV432: [
    above('customer-list-v432_1', '72vw', '145px', '-44px'),
    below('customer-list-v432_2', '177.87vw', '0px'),
  ],
  quantumIndexGuide: [above('board-guide', '88vw', '190px', '0px')],
  groupManageV432: [
    below('group-manage-v432_1', '61.07vw', '74.67vw'),
    below('group-manage-v432_2', '64vw', '74.67vw'),
  ],
} satisfies Record<string, Guide['list']>

export const guideCatalogue = Object.fromEntries(
  Object.entries(pictures).map(([name, list]) => [name, { storageKey: persistPrefix + name, list }]),
) as Record<keyof typeof pictures, Guide>
