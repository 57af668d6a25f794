/*
 * Keeps the approvals in a module-level array that starts with three samples and grows through
 * `add`. `find` and `isPending` search that array afresh on every call and cache nothing. Since
 * `add` stores the very object it returns, a status changed on it, or on what `find` returns,
 * counts at the next `isPending` call. The array lives in memory, so a reload of the module starts
 * again from the samples.
 */
import { dayAt, stamp } from './time'

/** A change to a model that waits for a manager's decision. */
export interface Approval {
  id: string
  modelId: string
  applicantId: string
  estateId: string
  changes: string[]
  createTime: string
  /** 1 waiting, 2 confirmed, 3 rejected. */
  status: number
  /**
   * Optional: the samples have none, so a caller must allow for its absence.
   */
  apply?(): void
}

/**
 * Nothing here removes entries, and the numbering in `add` relies on that: ids come from the
 * length, so a removal would make the next id repeat one in use.
 */
const all: Approval[] = []
/**
 * The type makes `id`, `createTime` and `status` optional while the other fields stay required, so
 * a caller can give a past approval its own date and outcome.
 */
function add(given: Omit<Approval, 'id' | 'createTime' | 'status'> & Partial<Approval>) {
  // `given` is spread last and so wins over the three defaults. The first approval added gets
  // 475001 + 0 = '475001', the third '475003'. A field passed explicitly as undefined would also
  // replace its default.
  const approval = { id: String(475001 + all.length), createTime: stamp(), status: 1, ...given }
  all.push(approval)
  return approval
}

/**
 * All three samples concern one model, so its history shows each of the three statuses.
 */
const sample = { modelId: '430009', applicantId: '9011', estateId: '1101' }
// Takes the default status 1, which makes `isPending('430009')` true from the start.
add({
  ...sample,
  createTime: dayAt(-1, '17:40'),
  changes: ['「地铁距离」新增提示词：步行可达', '「精装交付」删除提示词：拎包入住'],
})
// Ids follow the order of these calls and not the dates: this older approval gets '475002', after
// the newer '475001'.
add({ ...sample, createTime: dayAt(-6, '10:15'), changes: ['删除话术「智能安防」'], status: 3 })
add({ ...sample, createTime: dayAt(-9, '15:05'), changes: ['「通勤时间」新增提示词：不用换乘'], status: 2 })

export const modelApprovals = {
  add,
  // The id is turned into a string first, so 475002 and '475002' find the same approval; an
  // unknown id gives undefined.
  find: (id: unknown) => all.find(approval => approval.id === String(id)),
  // One waiting approval is enough; confirmed and rejected ones of the same model don't count.
  isPending: (modelId: string) => all.some(approval => approval.modelId === modelId && approval.status === 1),
}
