import { inject, provide, type InjectionKey, type Ref } from 'vue'

/**
 * Who looks at a customer. In the app's own pages that is a colleague; behind a shared link it is a member, who may
 * edit the customer, a reader, who may not, or a guest, who can only send outside requests.
 */
export type CustomerViewer = 'colleague' | 'member' | 'reader' | 'guest'

/**
 * What not every viewer may see or do. The header, the profile, the journey, the points, the risks and the scores are
 * for everybody. Whether a colleague may change this customer is asked with `useApplyEdit()`.
 */
const rights = {
  /** Changes fields, deletes points, has the AI write again, keeps a memo. */
  edit: ['colleague', 'member'],
  /** Reads what colleagues say, and answers. */
  comments: ['colleague', 'member', 'reader'],
  /** Copies and deletes single comments. */
  commentMenu: ['colleague'],
  /** Goes from a point to its recording. */
  recordings: ['colleague', 'member', 'reader'],
  /** Opens the fields of the profile. */
  profileFields: ['colleague'],
  /** Sees where the value of a field comes from. */
  fieldRecords: ['colleague', 'member', 'reader'],
  /** Reads the AI's sketch. */
  sketch: ['colleague', 'member', 'reader'],
  /** Passes on the overview as text. */
  overviewSharing: ['colleague'],
  /** Sees more of a service score than its card says: its history, its tags, each type's own figures. */
  scoreDetails: ['colleague', 'member', 'reader'],
  /** Corrects a service score in its overview; a colleague does so in its history. */
  scoreOverviewCalibration: ['member'],
  salesQuality: ['colleague'],
  goldenScripts: ['colleague'],
  /** Changes the rules by which passages are recognised. */
  speechRules: ['colleague'],
  /** Is reminded of a review that is not filled in. */
  reviewReminder: ['colleague'],
} satisfies Record<string, readonly CustomerViewer[]>

const viewOf = (viewer?: Readonly<Ref<CustomerViewer>>) => ({
  may: (right: keyof typeof rights) =>
    (rights[right] as readonly CustomerViewer[]).includes(viewer?.value ?? 'colleague'),
  /** The page behind a shared link words and lays out some things in its own way. */
  isShared: Boolean(viewer),
})

const key: InjectionKey<ReturnType<typeof viewOf>> = Symbol('customer view')

/** For the page behind a shared link. */
export function provideCustomerView(viewer: Readonly<Ref<CustomerViewer>>) {
  const view = viewOf(viewer)
  provide(key, view)
  return view
}

/** For components that show a customer on any page. */
export const useCustomerView = () => inject(key, () => viewOf(), true)
